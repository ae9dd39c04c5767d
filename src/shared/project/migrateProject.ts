/*
 * Turns a stored record into a project that the rest of the program can rely on. The record's
 * shape is checked first, and a misfit throws before anything is built. Then its fields are laid
 * over an empty project and brought up to date one after another on that new object. The order
 * matters, since later steps read what earlier ones have set: the model's ground needs the survey,
 * and the cameras need the parameters.
 */
import { EMPTY_FIT } from "../bim/elevations/storedFit";
import { mergeParams } from "../bim/mergeParams";
import type { BimModel, Space } from "../bim/model";
import { DEFAULT_PARAMS, defaultParams } from "../bim/params";
import { isNumber, isOutline, maybe, recordOf, sound } from "../checks";
import { isRecord } from "../isRecord";
import { DEFAULT_WALL_HEIGHT } from "../plan3d/types";
import { withoutCoveredKeys } from "../scene/applyPreset";
import { withSideNames } from "../scene/exteriorCameras";
import { applySite } from "../site/applySite";
import { isModelSite, storedImagery, storedSurvey } from "../site/storedSite";
import type { ProjectSite } from "../site/types";
import type { Floor, Project } from "./project";
import { emptyProject, newProjectId, PROJECT_VERSION, randomSeed } from "./projectRecord";
import { imagesOfTheirRooms } from "./roomViews";
import { completeSheets, sharingDrawings } from "./storedSheets";

type Fields = Record<string, unknown>;
/**
 * Names the keys of a type that hold arrays, so that a misspelt or unfit name in the model lists
 * below fails to compile.
 */
type ListOf<Owner> = { [Key in keyof Owner]-?: Owner[Key] extends unknown[] ? Key : never }[keyof Owner];

/**
 * Absent or null is accepted for these and the records below; a value of another shape makes the
 * whole record invalid.
 */
const LISTS = ["floors", "renders", "aiImages", "references", "annotations", "chat"];
const RECORDS = ["site", "params", "bim", "scene", "ai", "stageStamps", "plan3d", "fit"];

/** Without these a building model is none. */
const MODEL_LISTS: ListOf<BimModel>[] = ["storeys", "walls", "openings", "slabs", "spaces"];
/**
 * A model may lack these: they are filled with empty lists, whereas a missing one of the lists
 * above rejects the record.
 */
const LATER_MODEL_LISTS: ListOf<BimModel>[] = ["columns", "furniture", "stairs", "railings", "warnings"];

/**
 * Any stored record, as this version writes it. Whatever it holds beyond the known fields stays.
 * Throws when it is no project.
 */
export function migrateProject(stored: unknown): Project {
  if (!isProjectLike(stored)) throw new Error("Το αρχείο δεν περιέχει έγκυρο έργο ή έχει καταστραφεί.");
  // A stored null would overwrite the default from the empty project in the spread below, so nulls
  // go first.
  const given = withoutNulls(stored) as Partial<Project>;
  const project: Project = { ...emptyProject(), ...given };
  if (!given.ai) project.ai = { styleSheet: "", seed: randomSeed(), lockSeed: true, negative: "" };
  project.id ||= newProjectId();
  project.params = given.params ? mergeParams(defaultParams(), given.params) : null;
  if (given.site) project.site = storedSurvey({ ...given.site });
  if (project.ai.site) project.ai = { ...project.ai, site: storedImagery({ ...project.ai.site }) };
  // Comes after the survey is restored, because ground that is made anew is made from it.
  if (given.bim) project.bim = onStoredGround(completeModel(given.bim), project.site);
  if (given.fit) project.fit = { ...EMPTY_FIT(), ...given.fit };
  // Must run before the project's own drawing fields are set to null further down; from then on
  // the drawing lives in its floor alone.
  if (project.floors.length === 0) adoptSingleDrawing(project, stored);
  if (given.plan3d) {
    const sheets = completeSheets(given.plan3d.sheets);
    const { wallHeight } = given.plan3d;
    project.plan3d = { ...given.plan3d, wallHeight: isNumber(wallHeight) ? wallHeight : DEFAULT_WALL_HEIGHT, sheets };
    // Takes the completed sheets, not the stored ones, so that floors and sheets refer to the same
    // drawings.
    project.floors = sharingDrawings(project.floors, sheets);
  }
  if (project.scene && Array.isArray(project.scene.cameras)) {
    const cameras = withSideNames(project.scene.cameras, (project.params ?? DEFAULT_PARAMS).northAngleDeg);
    project.scene = { ...withoutCoveredKeys(project.scene), cameras };
    // Reads the project as a whole, so the scene with its renamed cameras has to be in place by
    // now.
    project.aiImages = imagesOfTheirRooms(project);
  }
  // Covers an empty id as well as a missing one; without floors it stays empty.
  project.activeFloorId ||= project.floors[0]?.id ?? "";
  project.dxf = null;
  project.interpretation = null;
  project.version = PROJECT_VERSION;
  return project;
}

/** The first versions held one drawing, beside the project's other fields. */
function adoptSingleDrawing(project: Project & { dxfText?: string }, stored: Fields): void {
  // Both are needed for a floor. A record with just a drawing keeps its empty list of floors.
  if (!stored.dxf || !stored.interpretation) return;
  const { dxf, dxfText, interpretation } = stored as unknown as Floor;
  project.floors = [{ id: "f1", name: "Ισόγειο", dxf, dxfText, interpretation, offset: [0, 0], rotationDeg: 0 }];
  project.activeFloorId = "f1";
  // The spread of the stored record brought the text along; the floor holds it now, so the project
  // needs no second copy.
  delete project.dxfText;
}

function completeModel(stored: BimModel): BimModel {
  // Also catches lists stored as null, since nulls are stripped from the record's top level only.
  const lacking = LATER_MODEL_LISTS.filter((list) => !stored[list]);
  const spaces = sound<Space>(stored.spaces, isRoom);
  // Compares by identity: a model that lacks nothing and whose spaces came back as the same array
  // is returned itself, not as a copy.
  if (lacking.length === 0 && spaces === stored.spaces) return stored;
  return { ...stored, ...Object.fromEntries(lacking.map((list) => [list, []])), spaces };
}

const isRoom = recordOf<Space>({ polygon: maybe(isOutline), boundary: maybe(isOutline) });

/** Ground that can't be drawn as it is stored is made anew. */
const onStoredGround = (bim: BimModel, survey: ProjectSite | null): BimModel =>
  !bim.site || isModelSite(bim.site) ? bim : applySite(bim, survey);

/**
 * Looks at the top level only, and keeps other falsy values such as 0, false and "".
 */
const withoutNulls = (fields: Fields): Fields =>
  Object.fromEntries(Object.entries(fields).filter(([, value]) => value !== null && value !== undefined));

/**
 * Checks just the containers that the migration walks through, not the values in them. An empty
 * record passes and becomes an empty project; a floor without a drawing or an interpretation
 * fails.
 */
function isProjectLike(stored: unknown): stored is Fields {
  if (!isRecord(stored)) return false;
  const { floors, bim, plan3d } = stored;
  return (
    LISTS.every((field) => stored[field] == null || Array.isArray(stored[field])) &&
    RECORDS.every((field) => stored[field] == null || isRecord(stored[field])) &&
    (!Array.isArray(floors) ||
      floors.every((floor) => isRecord(floor) && isRecord(floor.dxf) && isRecord(floor.interpretation))) &&
    (!isRecord(bim) ||
      (MODEL_LISTS.every((list) => isListOfRecords(bim[list])) &&
        LATER_MODEL_LISTS.every((list) => bim[list] == null || Array.isArray(bim[list])))) &&
    (!isRecord(plan3d) || Array.isArray(plan3d.sheets))
  );
}

const isListOfRecords = (value: unknown): boolean => Array.isArray(value) && value.every(isRecord);
