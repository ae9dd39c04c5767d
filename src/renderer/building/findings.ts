/** How the drawing was read, where nothing is wrong and nothing is to be done. */
const FINDINGS = [
  /Τοίχοι από τις περιοχές του σχεδίου/,
  /Ανοίγματα από γραμμές χωρίς ρόλο layer/,
  /ανοίγματα αναγνωρίστηκαν από διακοπές/,
  /ανοίγματα δίπλα σε γωνίες έκλεισαν τους χώρους/,
  /υαλοστάσια .* έγιναν τοίχοι με άνοιγμα/,
  /καμπύλοι τοίχοι .* μοντελοποιήθηκαν/,
  /χωριστά κτίρια στην κάτοψη/,
  /κλίμακ(α|ες) από σειρά ισαπεχόντων πατημάτων/,
  /μοντελοποιήθηκαν ως τοίχοι περίφραξης/,
  /Στάθμη ορόφου \d+ από το σχέδιο/,
];

/** Tells what the model only reports from what somebody should look at. */
export function sortWarnings(lines: readonly string[]): { warnings: string[]; findings: string[] } {
  const isFinding = (line: string) => FINDINGS.some((pattern) => pattern.test(line));
  return { warnings: lines.filter((line) => !isFinding(line)), findings: lines.filter(isFinding) };
}
