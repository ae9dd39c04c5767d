/*
 * Turns the project into files: GLB, OBJ with MTL, a sheet of elevations, the PDF presentation,
 * and small texts. An export first makes its content and then gives it to `window.tirva.project`,
 * whose answer is a path or null; `told` makes a message and a boolean of that. The 3D files get a
 * scene built for them and disposed of afterwards, whereas elevations are taken from the view on
 * screen, which has to stay open meanwhile. The `save` functions take a project and let errors
 * through, while the `export` ones read it from the store and leave failures to `attempt`.
 */
import { COMPASS_EL, squareNorth } from "../../../shared/bim/elevations/views";
import { DEFAULT_PARAMS } from "../../../shared/bim/params";
import { modelReport } from "../../../shared/export/modelReport";
import { computeQuantities } from "../../../shared/export/quantities";
import { quantitiesCsv, quantitiesMarkdown } from "../../../shared/export/quantityTables";
import { compassOf } from "../../../shared/geometry/compass";
import { bytesToBase64 } from "../../../shared/geometry/meshEncoding";
import { firstScene } from "../../../shared/project/firstScene";
import type { Project } from "../../../shared/project/project";
import { safeFileName } from "../../../shared/text/safeFileName";
import { asWholeBuilding } from "../../building/wholeBuilding";
import { CANCELLED, NO_SCENE, type OrthoSide } from "../../graphics/frame/types";
import type { BuiltScene } from "../../graphics/kit/types";
import type { Viewport3DHandle } from "../../graphics/view/viewport3DHandle";
import { composeSheet, type SheetItem } from "../../lib/composeSheet";
import { base64Of } from "../../lib/dataUrl";
import { attempt } from "../../store/attempt";
import { store } from "../../store/store";
import type { PresentationOptions } from "./presentation/options";

// Each answers whether a file was saved. A closed dialog saves nothing and tells nothing.

const filterOf = (name: string, extension: string) => [{ name, extensions: [extension] }];

const NO_MODEL = "Δεν υπάρχει μοντέλο.";

/**
 * Throws without a model, so callers go on with a `bim` that can't be null. Missing params become
 * the defaults.
 */
function modelOf({ bim, params }: Project) {
  if (!bim) throw new Error(NO_MODEL);
  return { bim, params: params ?? DEFAULT_PARAMS };
}

/**
 * Callers put the path into `text` before anyone has checked it; a text made with null is dropped
 * here unseen.
 */
function told(path: string | null, text: string): boolean {
  if (path !== null) store().toast(text);
  return path !== null;
}

/** Builds the scene that a file shows, for as long as the file is written. */
async function fromScene<File>(project: Project, write: (built: BuiltScene) => File): Promise<Awaited<File>> {
  // Comes first, so that a project without a model fails before the engine is loaded.
  const { bim, params } = modelOf(project);
  const setup = project.scene ?? firstScene(bim, project);
  const { loadSceneExtras, sceneForFiles } = await import("../../graphics/engine");
  const extras = await loadSceneExtras(setup, project.annotations, project.ai.surroundings ?? null, bim);
  const built = sceneForFiles(bim, setup, params, extras);
  try {
    // The `await` matters: with a bare `return` the `finally` would dispose of the scene while an
    // asynchronous write was still reading it.
    return await write(built);
  } finally {
    built.dispose();
  }
}

export async function saveGlb(project: Project): Promise<boolean> {
  const { exportGlb } = await import("../../graphics/engine");
  const glb = await fromScene(project, ({ scene }) => exportGlb(scene));
  const name = `${safeFileName(project.name)}.glb`;
  const path = await window.tirva.project.exportBinary(glb, name, filterOf("glTF binary", "glb"));
  return told(path, `GLB αποθηκεύτηκε: ${path}`);
}

export interface ObjChoice {
  upAxis: "z" | "y";
  withSite: boolean;
}

/** Classes that the message names. */
const MOST_CLASSES = 6;

export async function saveObj(project: Project, { upAxis, withSite }: ObjChoice): Promise<boolean> {
  const { sceneToObj } = await import("../../graphics/engine");
  const name = safeFileName(project.name);
  // An OBJ refers to its MTL by file name, so `mtlName` shares its base name with the file offered
  // below. `buildingOnly` is the reverse of `withSite`.
  const options = { title: project.name, mtlName: `${name}.mtl`, upAxis, buildingOnly: !withSite, generator: "Tirva" };
  const { obj, mtl, stats } = await fromScene(project, (built) => sceneToObj(built, options));
  const path = await window.tirva.project.exportObj(obj, mtl, `${name}.obj`);
  // The spread makes a copy, so sorting leaves `stats` alone. Counts of 4, 12 and 7 are named as
  // 12, 7, 4; of eight classes the two smallest are left out.
  const classes = [...stats.classes].sort(([, a], [, b]) => b - a).slice(0, MOST_CLASSES);
  const named = classes.map(([of, count]) => `${of} ×${count}`).join(", ");
  const counted = `${stats.objects} αντικείμενα, ${stats.triangles.toLocaleString("el-GR")} τρίγωνα`;
  return told(path, `OBJ + MTL αποθηκεύτηκαν: ${path} — ${counted} (${named}…)`);
}

/**
 * The order carries meaning: index times 90 is the side's bearing, 0 for N, 90 for E, 180 for S
 * and 270 for W, and `labelOf` counts on it.
 */
const SIDES: readonly OrthoSide[] = ["N", "E", "S", "W"];

/** `turn`: how far clockwise the building's sides lie from those of the compass, degrees. */
const labelOf = (side: OrthoSide, turn: number): string =>
  side === "top" ? "Κάτοψη (από πάνω)" : `${COMPASS_EL[compassOf(90 * SIDES.indexOf(side) + turn)]} όψη`;

/** The view as it is now; null once its stage is left. */
export type ViewOnScreen = () => Viewport3DHandle | null;

/**
 * Takes the sides one after another from the same view. The view is asked for again before each,
 * because the user may leave the stage during any `await`.
 */
async function capture(
  project: Project,
  view: ViewOnScreen,
  sides: typeof SIDES,
  width: number,
  height: number,
): Promise<SheetItem[]> {
  const { bim, params } = modelOf(project);
  const north = squareNorth(bim, params.northAngleDeg);
  // Leaving the stage thus ends the capture with `CANCELLED` and not with an error about a missing
  // object.
  const opened = () => {
    const current = view();
    if (!current) throw new Error(CANCELLED);
    return current;
  };
  // Right after the stage has opened there is no scene yet.
  await opened().whenSettled();
  const items: SheetItem[] = [];
  for (const side of sides) {
    const handle = opened();
    // A handle alone is not enough, since it can be there without a viewport to draw from.
    if (!handle.viewport) throw new Error(NO_SCENE);
    try {
      const dataUrl = await handle.captureOrtho(side, width, height, north);
      // The camera is turned by `north`, but the name follows the real compass. If `north` were 0
      // and the north angle -20, the turn would be 20, and side E would be looked up at 90 + 20 =
      // 110 degrees.
      items.push({ label: labelOf(side, north - params.northAngleDeg), dataUrl });
    } catch (error) {
      // It broke off because the view has gone.
      opened();
      // Reached only while the view is still there, so the error is a real failure of the capture.
      throw error;
    }
  }
  return items;
}

export async function saveElevations(project: Project, view: ViewOnScreen): Promise<boolean> {
  // Pixels of one picture. The sheet is composed with the same size as the pictures are taken.
  const [width, height] = [1600, 1000];
  const items = await capture(project, view, [...SIDES, "top"], width, height);
  const sheet = await composeSheet(items, 2, width, height, `Όψεις — ${project.name}`);
  const name = `${safeFileName(project.name)}-elevations.png`;
  const path = await window.tirva.project.exportBinary(base64Of(sheet), name, filterOf("PNG", "png"));
  return told(path, `Όψεις αποθηκεύτηκαν: ${path}`);
}

/** How far a presentation is. */
export interface Progress {
  text: string;
  done: number;
  /** 0 while the elevations are taken. */
  total: number;
}

/**
 * Takes the elevations first, if they are wanted, and then has the pages built. `elevations` and
 * `onProgress` are missing from the options that callers give because both are filled in here.
 */
export async function savePresentation(
  project: Project,
  options: Omit<PresentationOptions, "elevations" | "onProgress">,
  view: ViewOnScreen,
  tell: (progress: Progress) => void,
): Promise<boolean> {
  const { buildPresentation } = await import("./presentation/buildPresentation");
  const elevations: SheetItem[] = [];
  if (options.include.elevations) {
    tell({ text: "Όψεις…", done: 0, total: 0 });
    // Four sides without the top view, unlike the sheet of `saveElevations`. If the part is
    // switched off, the view is never asked for.
    elevations.push(...(await capture(project, view, SIDES, 1400, 900)));
  }
  const { pdf, pages } = await buildPresentation(await asWholeBuilding(project), {
    ...options,
    elevations,
    // The builder's count replaces the zero total from above, so the bar begins to move with the
    // first page.
    onProgress: (done, total, name) => tell({ text: `Σελίδα ${done}/${total} — ${name}`, done, total }),
  });
  const name = `${safeFileName(project.name)}-presentation.pdf`;
  const path = await window.tirva.project.exportBinary(bytesToBase64(pdf), name, filterOf("PDF", "pdf"));
  return told(path, `Η παρουσίαση (${pages} σελίδες) αποθηκεύτηκε: ${path}`);
}

/** Small texts, which are made and saved whatever else is on its way. */
const saveText = (failure: string, ending: string, format: string, said: string, write: (project: Project) => string) =>
  attempt(failure, async () => {
    // Read once, when the export runs, so the file's name and its content come from the same
    // project even if the store changes during the waiting.
    const { project } = store();
    const name = `${safeFileName(project.name)}${ending}`;
    // What follows the last dot, so "-quantities.csv" gives "csv".
    const extension = ending.slice(ending.lastIndexOf(".") + 1);
    const path = await window.tirva.project.exportText(
      write(await asWholeBuilding(project)),
      name,
      filterOf(format, extension),
    );
    told(path, `${said}: ${path}`);
  });

/**
 * The check for a model runs inside `write`, and thus inside `attempt`, which has the failure text
 * for it.
 */
export const exportReport = (): Promise<void> =>
  saveText("Η αναφορά δεν αποθηκεύτηκε", "-report.md", "Markdown", "Αναφορά αποθηκεύτηκε", (project) => {
    const { bim, params } = modelOf(project);
    return modelReport(bim, params, project.name);
  });

/**
 * Writes the model alone, without the params, indented by one space.
 */
export const exportJson = (): Promise<void> =>
  saveText("Το JSON δεν αποθηκεύτηκε", "-bim.json", "JSON", "JSON αποθηκεύτηκε", (project) =>
    JSON.stringify(modelOf(project).bim, null, 1),
  );

/**
 * `kind` serves both as the file's extension and as the choice of table. The CSV is made without
 * the project's name.
 */
export const exportQuantities = (kind: "md" | "csv"): Promise<void> =>
  saveText(
    "Οι ποσότητες δεν αποθηκεύτηκαν",
    `-quantities.${kind}`,
    kind === "md" ? "Markdown" : "CSV",
    "Ποσότητες αποθηκεύτηκαν",
    (project) => {
      const { bim, params } = modelOf(project);
      const takeoff = computeQuantities(bim, params);
      return kind === "md" ? quantitiesMarkdown(takeoff, project.name) : quantitiesCsv(takeoff);
    },
  );
