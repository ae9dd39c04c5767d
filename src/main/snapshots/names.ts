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
