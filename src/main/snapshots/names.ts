import { basename } from "node:path";
import { withoutAccents } from "../../shared/text/withoutAccents";

/** The folder of a project's history. */
export const safeId = (id: string | undefined): string =>
  (id || "project").replace(/[^A-Za-z0-9_-]/g, "_").slice(0, 64);

/** A label as part of a file name: Greek and Latin letters without accents, and digits. */
export const slug = (label: string): string =>
  withoutAccents(label)
    .replace(/[^A-Za-z0-9α-ωΑ-Ω]+/g, "-")
    .replace(/^-|-$/g, "")
    .slice(0, 40) || "snapshot";

/** As the names of snapshots begin. */
export const timeName = (time: number): string => new Date(time).toISOString().replace(/[:.]/g, "-");

/** When a snapshot was written, by its name; 0 when somebody else has named it. */
export function timeOf(file: string): number {
  const [, date, hours, minutes, seconds] = /^(.*T)(\d\d)-(\d\d)-(\d\d-\d{3}Z)__/.exec(basename(file)) ?? [];
  return Date.parse(`${date}${hours}:${minutes}:${seconds?.replace("-", ".")}`) || 0;
}

/** What is left of a snapshot's label in its name. */
export const labelOf = (file: string): string =>
  basename(file)
    .replace(/^.*?__|\.tirva\.json$/g, "")
    .replaceAll("-", " ");
