import type { OpeningKind } from "../interpretation/record";
import { oneLine } from "../text/oneLine";
import { inMarkdown } from "./inMarkdown";
import type { PlotQuantities, QuantityTakeoff, StoreyQuantities } from "./quantities";

/** The take-off as a report in Markdown. */
export function quantitiesMarkdown(quantities: QuantityTakeoff, projectName: string): string {
  const { totals, fences, plot, storeys, schedule, orientation } = quantities;
  return [
    `# ${inMarkdown(projectName)} — Ποσότητες`,
    "",
    "## Σύνολα",
    `- Μικτό εμβαδόν ορόφων: **${totals.grossArea} m²**`,
    `- Καθαρό εμβαδόν χώρων: **${totals.netArea} m²**`,
    `- Εξωτερική τοιχοποιία (καθαρή): ${totals.extWallAreaNet} m² · Εσωτερική: ${totals.intWallAreaNet} m² · Όγκος τοίχων: ${totals.wallVolume} m³`,
    ...(fences ? [`- Μαντρότοιχοι: ${fences.area} m² (${fences.length} m) · Όγκος: ${fences.volume} m³`] : []),
    `- Πόρτες: ${totals.doorCount} · Παράθυρα: ${totals.windowCount} · Υαλοπίνακες: ${totals.glazingArea} m²`,
    `- Στέγη: ${totals.roofArea} m² · Εξώστες: ${totals.balconyArea} m² · Κλίμακες: ${totals.stairCount} · Όγκος πλακών: ${totals.slabVolume} m³`,
    ...(plot ? plotSection(plot) : []),
    ...storeys.flatMap(storeySection),
    "",
    "## Πίνακας κουφωμάτων",
    "| Τύπος | Πλάτος (m) | Ύψος (m) | Τεμ. | Εμβαδόν (m²) |",
    "|---|---:|---:|---:|---:|",
    ...schedule.map(
      ({ kind, width, height, count, area }) =>
        `| ${OPENING_NAME[kind]} | ${width.toFixed(2)} | ${height.toFixed(2)} | ${count} | ${area} |`,
    ),
    "",
    "## Εξωτερικές επιφάνειες ανά προσανατολισμό",
    "| Προσανατολισμός | Τοιχοποιία (m²) | Υαλοπίνακες (m²) |",
    "|---|---:|---:|",
    ...orientation
      .filter(({ wallArea, glazingArea }) => wallArea > 0 || glazingArea > 0)
      .map(({ label, wallArea, glazingArea }) => `| ${label} | ${wallArea} | ${glazingArea} |`),
  ].join("\n");
}

const OPENING_NAME: Readonly<Record<OpeningKind, string>> = { door: "Πόρτα", window: "Παράθυρο" };

function plotSection({ area, coverage, far, footprintArea, earthworks }: PlotQuantities): string[] {
  const lines = ["", "## Οικόπεδο (από τοπογραφικό)"];
  if (area) {
    lines.push(
      `- Εμβαδόν οικοπέδου: **${area} m²** · Κάλυψη κτιρίου: ${footprintArea} m² (**${percent(coverage)} %**) · Συντελεστής δόμησης (καθαρά εμβαδά/οικόπεδο): **${far.toFixed(2)}**`,
    );
  }
  if (earthworks) {
    lines.push(
      `- Χωματουργικά πλατφόρμας (στάθμη ${earthworks.platformLevel.toFixed(2)} m): εκσκαφή **${earthworks.cut} m³**, επίχωση **${earthworks.fill} m³**, διαταραγμένη επιφάνεια ${earthworks.area} m² (εκτίμηση από το ψηφιακό ανάγλυφο, χωρίς πρανή/θεμελίωση)`,
    );
  }
  return lines;
}

const percent = (share: number): string => (share * 100).toFixed(1);

const storeySection = (storey: StoreyQuantities): string[] => [
  "",
  `## ${inMarkdown(storey.name)}`,
  `Μικτό ${storey.grossArea} m² · Καθαρό ${storey.netArea} m² · Εξωτ. τοίχοι ${storey.extWallLength} m / ${storey.extWallAreaNet} m² · Εσωτ. τοίχοι ${storey.intWallLength} m / ${storey.intWallAreaNet} m² · Πόρτες ${storey.doorCount} · Παράθυρα ${storey.windowCount}`,
  "",
  "| Χώρος | Εμβαδόν (m²) | Περίμετρος (m) | Όγκος (m³) |",
  "|---|---:|---:|---:|",
  ...storey.rooms.map(
    ({ name, area, perimeter, volume }) => `| ${inMarkdown(name)} | ${area} | ${perimeter} | ${volume} |`,
  ),
];

type Cells = (string | number)[];

/**
 * The take-off for a Greek spreadsheet: semicolons between the cells, and a comma before decimals, for it takes "12.5" for
 * a day of May. The byte-order mark tells that it's UTF-8.
 */
export function quantitiesCsv({ storeys, schedule, orientation, fences, plot, totals }: QuantityTakeoff): string {
  const rows: Cells[] = [
    ["Ενότητα", "Όροφος", "Στοιχείο", "Τιμή", "Μονάδα"],
    ...storeys.flatMap(storeyRows),
    ...schedule.map(({ kind, width, height, count }) => [
      "Κούφωμα",
      "",
      `${OPENING_NAME[kind]} ${decimal(width.toFixed(2))}×${decimal(height.toFixed(2))}`,
      count,
      "τεμ",
    ]),
    ...orientation.map(({ label, wallArea, glazingArea }) => [
      "Προσανατολισμός",
      "",
      label,
      `${decimal(wallArea)};${decimal(glazingArea)}`,
      "m² τοίχος;υαλοπίνακες",
    ]),
    ...(plot ? plotRows(plot) : []),
    ...(fences ? [["Σύνολο", "", "Μαντρότοιχοι", fences.area, "m²"]] : []),
    ["Σύνολο", "", "Στέγη", totals.roofArea, "m²"],
    ["Σύνολο", "", "Όγκος πλακών", totals.slabVolume, "m³"],
  ];
  return `\uFEFF${rows.map((cells) => cells.map(quoted).join(";")).join("\r\n")}`;
}

const quoted = (cell: string | number): string =>
  `"${typeof cell === "number" ? decimal(cell) : plain(oneLine(cell)).replaceAll('"', '""')}"`;

const decimal = (value: number | string): string => String(value).replace(".", ",");

/** A spreadsheet runs what begins so, and a room's name may be a stranger's. Levels such as "+3.20" are only numbers. */
const plain = (text: string): string => (/^\s*[=@+-]/.test(text) && !/^[+-]?[\d.,]+$/.test(text) ? `'${text}` : text);

const storeyRows = (storey: StoreyQuantities): Cells[] => [
  ["Όροφος", storey.name, "Μικτό εμβαδόν", storey.grossArea, "m²"],
  ["Όροφος", storey.name, "Καθαρό εμβαδόν", storey.netArea, "m²"],
  ["Όροφος", storey.name, "Εξωτ. τοίχοι καθαρά", storey.extWallAreaNet, "m²"],
  ["Όροφος", storey.name, "Εσωτ. τοίχοι καθαρά", storey.intWallAreaNet, "m²"],
  ["Όροφος", storey.name, "Όγκος τοίχων", storey.wallVolume, "m³"],
  ...storey.rooms.map(({ name, area }) => ["Χώρος", storey.name, name, area, "m²"]),
];

function plotRows({ area, coverage, far, earthworks }: PlotQuantities): Cells[] {
  const rows: Cells[] = [
    ["Οικόπεδο", "", "Εμβαδόν οικοπέδου", area, "m²"],
    ["Οικόπεδο", "", "Κάλυψη", decimal(percent(coverage)), "%"],
    ["Οικόπεδο", "", "Συντελεστής δόμησης", decimal(far.toFixed(2)), ""],
  ];
  if (!earthworks) return rows;
  return [
    ...rows,
    ["Χωματουργικά", "", "Εκσκαφή πλατφόρμας", earthworks.cut, "m³"],
    ["Χωματουργικά", "", "Επίχωση πλατφόρμας", earthworks.fill, "m³"],
    ["Χωματουργικά", "", "Διαταραγμένη επιφάνεια", earthworks.area, "m²"],
  ];
}
