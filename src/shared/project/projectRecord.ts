import type { AiSettings, Floor, Project } from "./project";

export const PROJECT_VERSION = 5;

/** A project carries this name until it is named, by the user or by the first file that it loads. */
export const UNNAMED = "Νέο έργο";

export function emptyProject(): Project {
  const now = new Date().toISOString();
  return {
    version: PROJECT_VERSION,
    id: newProjectId(),
    source: "dxf",
    site: null,
    name: UNNAMED,
    createdAt: now,
    updatedAt: now,
    dxf: null,
    interpretation: null,
    floors: [],
    activeFloorId: "",
    params: null,
    bim: null,
    scene: null,
    renders: [],
    aiImages: [],
    references: [],
    annotations: [],
    ai: newAiSettings(),
    stageStamps: {},
    chat: [],
  };
}

export const newAiSettings = (): AiSettings => ({
  styleSheet: "",
  seed: randomSeed(),
  lockSeed: true,
  negative: "",
  autoSheets: true,
  useConsistency: true,
});

export const randomSeed = (): number => Math.floor(Math.random() * 2147483647);

export function newProjectId(): string {
  const id = crypto.randomUUID?.() ?? `${Date.now().toString(36)}-${randomDigits(8)}`;
  return id.replaceAll("-", "").slice(0, 24);
}

/** At most `count` base-36 digits. */
export const randomDigits = (count: number): string =>
  Math.random()
    .toString(36)
    .slice(2, 2 + count);

/** Runs on over all projects of this run, so that a floor's id never comes back with another meaning. */
let floorSeq = 1;

export function newFloorId(project: Pick<Project, "floors">): string {
  for (;;) {
    const id = `f${floorSeq++}`;
    if (!project.floors.some((floor) => floor.id === id)) return id;
  }
}

export const activeFloorOf = (project: Pick<Project, "floors" | "activeFloorId">): Floor | undefined =>
  project.floors.find((floor) => floor.id === project.activeFloorId) ?? project.floors[0];
