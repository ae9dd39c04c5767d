/** The workflow's stages in their order. */
export const STAGES = [
  { id: "import", label: "Εισαγωγή μοντέλου", short: "Μοντέλο" },
  { id: "plan3d", label: "3D κάτοψη", short: "3D" },
  { id: "interpret", label: "Ερμηνεία (Claude)", short: "AI" },
  { id: "params", label: "Παράμετροι", short: "Παρ." },
  { id: "bim", label: "Μοντέλο BIM", short: "BIM" },
  { id: "scene", label: "Σκηνή & Υλικά", short: "Σκηνή" },
  { id: "render", label: "Φωτορεαλισμός", short: "Render" },
  { id: "ai", label: "AI εικόνα (Claude + diffusion)", short: "AI img" },
  { id: "export", label: "Εξαγωγή", short: "Εξαγ." },
] as const;

export type StageId = (typeof STAGES)[number]["id"];

export const STAGE_ORDER: readonly StageId[] = STAGES.map((stage) => stage.id);

/** -1 for an unknown id. */
export const stageIndex = (stage: string): number => STAGE_ORDER.indexOf(stage as StageId);
