/** What one drawing or picture of a project folder shows. */
export const FOLDER_SHEET_KINDS = [
  "plan",
  "elevation",
  "section",
  "site",
  "roofplan",
  "structural",
  "detail",
  "other",
] as const;
export type SheetKind = (typeof FOLDER_SHEET_KINDS)[number];
