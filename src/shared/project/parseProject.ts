export function parseProject(text: string): unknown {
  try {
    return JSON.parse(text.replace(/^\uFEFF/, ""));
  } catch {
    throw new Error("Το αρχείο έργου είναι κατεστραμμένο ή δεν είναι έργο της Tirva.");
  }
}
