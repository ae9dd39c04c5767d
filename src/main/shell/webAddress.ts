const WEB = new Set(["http:", "https:", "mailto:"]);

/** Other schemes start programs or open files: nothing that a page asks for may do that. */
export function webAddress(address: string): string {
  const url = URL.canParse(address) ? new URL(address) : null;
  if (!url || !WEB.has(url.protocol)) throw new Error("Ο σύνδεσμος δεν είναι διεύθυνση ιστού.");
  return url.href;
}
