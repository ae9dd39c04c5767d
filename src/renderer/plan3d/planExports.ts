/*
 * Takes pictures of the 3D view on screen, binds them into a PDF, and builds the current floor as
 * a model for other programs. Images and PDF pages come from `captureRealtime` of the view set
 * with `setPlanViewport`, so they fail while no view is ready; models are built from the project
 * in the store and need no view. For the PDF each floor is chosen in turn, and its picture is
 * taken once the view holds that floor's model, cropped to the rows the plan fills, and drawn on a
 * page with its titles.
 */
import { buildPdf, type PdfPage } from "../../shared/export/pdfWriter";
import type { Viewport3DHandle } from "../graphics/view/viewport3DHandle";
import { canvasToPage } from "../lib/canvasToPage";
import { decodeImage } from "../lib/decodeImage";
import { rememberOpened } from "../store/opened";
import { store } from "../store/store";
import { rowsInFrame } from "./rowsInFrame";
import { showSheet } from "./sheetActions";

/**
 * Asked again at each use instead of being kept as a handle, so null is an answer to reckon with
 * each time.
 */
type View = () => Viewport3DHandle | null;

let viewOnScreen: View | null = null;

/** Pictures are taken of the 3D view on screen: its screen says where that is, and takes it away with null. */
export const setPlanViewport = (view: View | null): void => {
  viewOnScreen = view;
};

/** Pixels. */
export const PLAN_IMAGE_SIZES = { "2k": [2400, 1800], "4k": [3840, 2880] } as const;
export type PlanImageSize = keyof typeof PLAN_IMAGE_SIZES;

/**
 * Throws where no view is set, where its getter answers null, and where the handle has `unopened`,
 * whose text then becomes the error's message.
 */
function viewport(): Viewport3DHandle {
  const view = viewOnScreen?.();
  if (!view || view.unopened) throw new Error(view?.unopened ?? "Η 3D προβολή δεν είναι έτοιμη.");
  return view;
}

const decoded = (dataUrl: string): Promise<HTMLImageElement> =>
  decodeImage(dataUrl).catch(() => {
    throw new Error("η εικόνα δεν διαβάστηκε");
  });

/** The view as it is on the screen, as a data URL. */
export async function planImage(kind: "png" | "jpg", size: PlanImageSize = "2k"): Promise<string> {
  const [width, height] = PLAN_IMAGE_SIZES[size];
  const picture = await viewport().captureRealtime(width, height);
  // A JPEG has no transparency, and see-through pixels of a bare canvas would come out black, so
  // that kind is first drawn on white.
  if (kind === "png") return picture;
  const { canvas, context } = whiteCanvas(width, height);
  context.drawImage(await decoded(picture), 0, 0);
  return canvas.toDataURL("image/jpeg", 0.93);
}

/** A4 at 150 pixels per inch. */
const PAGE = { width: 1754, height: 1240, margin: 60, head: 140 };
/** As high as the views are made for; a page shows the rows that the plan fills. */
const CAPTURE = PLAN_IMAGE_SIZES["2k"];

/** A page for each floor. The floor on screen changes with them, and is back at the end. */
export async function planPdf(
  onProgress?: (text: string) => void,
): Promise<{ bytes: Uint8Array<ArrayBuffer>; pages: number }> {
  const isOpen = rememberOpened(store);
  // Read once at the start: the loop goes through these sheets, and `activeFloorId` is the floor
  // to return to.
  const { plan3d, activeFloorId, name } = store().project;
  if (!plan3d) throw new Error("Δεν υπάρχει 3D κάτοψη.");
  const title = `${name} · 3D κάτοψη`;
  const pages: PdfPage[] = [];
  try {
    for (const [i, sheet] of plan3d.sheets.entries()) {
      onProgress?.(`PDF: σελίδα ${i + 1} από ${plan3d.sheets.length}…`);
      // Asked before each change of floor, because the ids belong to the project with which the
      // export began.
      if (!isOpen()) throw new Error("στο μεταξύ άνοιξε άλλο έργο");
      showSheet(sheet.id);
      // `showSheet` changes the store and the view follows later. Captured at once, the page would
      // show the floor before under this floor's title.
      await shown();
      const picture = await decoded(await viewport().captureRealtime(...CAPTURE));
      // A sheet named like the project would carry that name twice: "Σπίτι" in the project "Σπίτι"
      // gets "3D κάτοψη" as its second line, not "Σπίτι · 3D κάτοψη".
      pages.push(canvasToPage(pageOf(picture, sheet.title, sheet.title === name ? "3D κάτοψη" : title)));
    }
  } finally {
    // Runs after a failure too. A project opened in the meantime keeps its own floor.
    if (isOpen()) showSheet(activeFloorId);
  }
  return { bytes: buildPdf(pages, { title }), pages: pages.length };
}

const SHOWS_WITHIN_MS = 30_000;

/** The 3D view has the model of the floor that was last chosen. */
async function shown(): Promise<void> {
  const { bim } = store().project;
  // Compares by identity with the model read above. The view is asked anew on each turn, so one
  // that closes ends the wait with the error of `viewport`; a model already shown costs no wait at
  // all.
  for (const until = performance.now() + SHOWS_WITHIN_MS; viewport().shownModel() !== bim; ) {
    if (performance.now() > until) throw new Error("η 3D προβολή δεν έδειξε τον όροφο εγκαίρως, δοκίμασε ξανά");
    await new Promise((resolve) => setTimeout(resolve, 50));
  }
}

function pageOf(picture: HTMLImageElement, floor: string, title: string): HTMLCanvasElement {
  const { width, height, margin, head } = PAGE;
  const { canvas, context } = whiteCanvas(width, height);
  // 1754 − 2 · 60 = 1634 wide and 1240 − 2 · 60 − 90 = 1030 high. Starting at `head`, it ends at
  // 140 + 1030 = 1170, 70 above the page's edge.
  const room = { width: width - 2 * margin, height: height - 2 * margin - 90 };
  const { top, rows } = rowsOf(picture, room.width / room.height);
  // The smaller ratio keeps the picture inside the room both ways. Of 2400 × 1800 pixels, 1513
  // rows fill it at a scale of 0.68; when all 1800 rows are kept, the height decides, 0.57, and
  // the picture is 1373 wide, centred between the margins.
  const scale = Math.min(room.width / picture.width, room.height / rows);
  const [w, h] = [picture.width * scale, rows * scale];
  const [x, y] = [margin + (room.width - w) / 2, head + (room.height - h) / 2];
  context.drawImage(picture, 0, top, picture.width, rows, x, y, w, h);

  const { fontFamily } = getComputedStyle(document.body);
  const write = (text: string, x: number, y: number, font: string, color: string) => {
    context.font = `${font} ${fontFamily}`;
    context.fillStyle = color;
    context.fillText(text, x, y);
  };
  write(floor, margin, 94, "bold 34px", "#1b1e24");
  write(title, margin, 126, "20px", "#6b7280");
  // Stays set for the context, so it comes after the titles, which start at the left margin; the
  // date ends at the right one.
  context.textAlign = "right";
  write(new Date().toLocaleDateString("el-GR"), width - margin, 94, "20px", "#6b7280");
  return canvas;
}

/** Pixels of the small copy in which the plan is looked for. */
const COPY = 300;

function rowsOf(picture: HTMLImageElement, aspect: number): { top: number; rows: number } {
  // A capture 2400 wide gives 300 / 2400 = 0.125 and a copy of 300 × 225. Dividing by the same
  // scale leads back to the picture's own pixels: row 20 of the copy is row 160 there.
  const scale = COPY / picture.width;
  const { canvas, context } = whiteCanvas(COPY, Math.round(picture.height * scale));
  context.drawImage(picture, 0, 0, canvas.width, canvas.height);
  const found = rowsInFrame(context.getImageData(0, 0, canvas.width, canvas.height), aspect);
  // Without a fitting crop the whole height is used.
  return found ? { top: found.top / scale, rows: found.rows / scale } : { top: 0, rows: picture.height };
}

/**
 * The size is set before the ground is painted, because setting it clears a canvas.
 */
function whiteCanvas(width: number, height: number) {
  const canvas = Object.assign(document.createElement("canvas"), { width, height });
  const context = canvas.getContext("2d")!;
  context.fillStyle = "#fff";
  context.fillRect(0, 0, width, height);
  return { canvas, context };
}

/** The floor on screen as a model for other programs. */
export function planModel(kind: "glb"): Promise<{ glb: string }>;
/**
 * The two names are used for the OBJ alone; a GLB ignores them.
 */
export function planModel(kind: "obj", mtlName?: string, title?: string): Promise<{ obj: string; mtl: string }>;
export async function planModel(
  kind: "glb" | "obj",
  mtlName = "tirva.mtl",
  title = "Tirva",
): Promise<{ glb: string } | { obj: string; mtl: string }> {
  const { bim, scene: setup, params, annotations } = store().project;
  if (!bim || !setup || !params) throw new Error("Δεν υπάρχει 3D κάτοψη.");
  const { loadSceneExtras, sceneForFiles, exportGlb, sceneToObj } = await import("../graphics/engine");
  const built = sceneForFiles(bim, setup, params, await loadSceneExtras(setup, annotations, null, bim));
  try {
    // Awaited here, not just returned: otherwise `finally` would dispose of the scene while the
    // export is still reading it.
    if (kind === "glb") return { glb: await exportGlb(built.scene) };
    return sceneToObj(built, { title, mtlName, upAxis: "z", buildingOnly: false, generator: "Tirva" });
  } finally {
    built.dispose();
  }
}
