/*
 * Builds the report as one list of lines that is joined at the end. Free text such as names,
 * summary and warnings passes through inMarkdown, which also flattens line breaks; the summary is
 * therefore split into its lines first. The section of warnings is left out when there are none.
 */
import { groundStoreyIndex } from "../bim/groundStorey";
import type { BimModel } from "../bim/model";
import type { BuildParams } from "../bim/params";
import { summarizeBim } from "../bim/summarizeBim";
import { inMarkdown } from "./inMarkdown";

/** What the model holds, in Markdown: its rooms, the openings of the ground floor and its warnings. */
export function modelReport(bim: BimModel, params: BuildParams, projectName: string): string {
  const { storeys, spaces, openings, warnings } = bim;
  const rooms = storeys.flatMap(({ index, name, elevation }) => [
    `### ${inMarkdown(name)} (+${elevation.toFixed(2)} m)`,
    ...spaces
      .filter((space) => space.storey === index)
      .map((space) => `- ${inMarkdown(space.name)}: ${space.area.toFixed(2)} m²`),
  ]);
  // Ids of walls carry their storey. The hyphen belongs to the match: with ground storey 1, "W1-"
  // takes W1-3 but not W10-3.
  const ground = openings.filter(({ wallId }) => wallId.startsWith(`W${groundStoreyIndex(bim)}-`));
  return [
    `# ${inMarkdown(projectName)} — Αναφορά μοντέλου`,
    "",
    ...summarizeBim(bim, params).split("\n").map(inMarkdown),
    "",
    "## Χώροι",
    ...rooms,
    "",
    "## Ανοίγματα (ισόγειο)",
    ...ground.map(({ id, kind, width, height, wallId }) => {
      const size = `${width.toFixed(2)} × ${height.toFixed(2)} m`;
      return `- ${kind === "door" ? "Πόρτα" : "Παράθυρο"} ${id}: ${size} στον τοίχο ${wallId}`;
    }),
    ...(warnings.length > 0
      ? ["", "## Προειδοποιήσεις", ...warnings.map((warning) => `- ${inMarkdown(warning)}`)]
      : []),
  ].join("\n");
}
