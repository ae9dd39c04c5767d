/** How the drawing was read, where nothing is wrong and nothing is to be done. */
const FINDINGS = [
  /Τοίχοι από τις περιοχές του σχεδίου/,
  /Ανοίγματα από γραμμές χωρίς ρόλο layer/,
  /αναγνωρίστηκ(ε|αν) από διακοπές/,
  /δίπλα σε γωνί(α|ες) έκλεισ(ε|αν) τους χώρους/,
  /υαλοστάσι(ο|α) .* τοίχο(ς|ι) με άνοιγμα/,
  /καμπύλο(ς|ι) τοίχο(ς|ι) .* μοντελοποιήθηκ(ε|αν)/,
  /χωριστά κτίρια στην κάτοψη/,
  /κλίμακ(α|ες) από σειρά ισαπεχόντων πατημάτων/,
  /ως τοίχο(ς|ι) περίφραξης/,
  /Στάθμη ορόφου \d+ από το σχέδιο/,
];

/** Tells what the model only reports from what somebody should look at. */
export function sortWarnings(lines: readonly string[]): { warnings: string[]; findings: string[] } {
  const isFinding = (line: string) => FINDINGS.some((pattern) => pattern.test(line));
  return { warnings: lines.filter((line) => !isFinding(line)), findings: lines.filter(isFinding) };
}
