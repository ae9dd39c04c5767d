import type { BimModel, Opening } from "../../shared/bim/model";
import { nearestWallAngle } from "../../shared/bim/notes/makeAnnotation";
import { DEFAULT_PARAMS } from "../../shared/bim/params";
import { roomAt } from "../../shared/bim/spaces";
import { dist, type Point } from "../../shared/geometry/vector";
import { emptyOverrides, type OpeningKind } from "../../shared/interpretation/record";
import { refuse } from "../store/refusal";
import { inOneStep, keepingStale, rememberProject } from "../store/steps";
import { store } from "../store/store";
import { addDrawnOpening, nameRoom, removeDrawnOpening, SAME_PLACE, turnDrawnOpening } from "./drawnCorrections";
import { overruleFit, withFittedKind } from "./fittedOpenings";
import { activateFloorOf } from "./floorOfStorey";
import { storeyOfOpening } from "./openings";

const openingAt = (bim: BimModel, storey: number, place: Point): Opening | undefined =>
  bim.openings.find((one) => dist(one.center, place) < SAME_PLACE && storeyOfOpening(bim, one) === storey);

/** Whether a new opening has its place in the model. A gate leaves a gap in its fence, and no opening. */
export function showsOpening(bim: BimModel, storey: number, place: Point): boolean {
  const wallId = nearestWallAngle(bim, storey, place)?.wallId;
  const isGate = bim.walls.some((wall) => wall.id === wallId && wall.kind === "fence");
  return isGate || openingAt(bim, storey, place) !== undefined;
}

/** Answers the id of the new opening, or null when the model has no place for it. */
export function addOpening(storey: number, kind: OpeningKind, place: Point, width: number): string | null {
  const built = correct(storey, () => addDrawnOpening(kind, placeOf(place), width, storey), {
    shows: (next) => showsOpening(next, storey, place),
    otherwise: "Δεν χώρεσε άνοιγμα εκεί: κάνε κλικ πάνω σε τοίχο.",
  });
  return (built && openingAt(built, storey, place)?.id) ?? null;
}

export function removeOpening(bim: BimModel, opening: Opening): void {
  correct(storeyOfOpening(bim, opening), () => removeDrawnOpening(bim, opening));
}

const KIND_TEXT: Readonly<Record<OpeningKind, string>> = {
  door: "πόρτα / μπαλκονόπορτα (από το δάπεδο)",
  window: "παράθυρο (με ποδιά)",
};

/** Makes a window of a door, or a door of a window. */
export function toggleOpening(bim: BimModel, opening: Opening): void {
  const kind = opening.kind === "door" ? "window" : "door";
  const line = `Το άνοιγμα ${opening.width.toFixed(2)} m έγινε ${KIND_TEXT[kind]}.`;
  const { project, setOpeningKind, toast } = store();
  if (project.source !== "dxf") {
    if (setOpeningKind(opening.id, kind)) toast(line);
    return;
  }
  const storey = storeyOfOpening(bim, opening);
  const turn = () => {
    const { params } = store().project;
    const place = placeOf(opening.center);
    overruleFit(place, store().project.activeFloorId);
    const { fit } = store().project;
    const next = withFittedKind(fit, opening, kind, (params ?? DEFAULT_PARAMS).windowSill);
    if (next !== fit) store().setFit(next ?? null);
    else turnDrawnOpening(bim, opening, kind);
    return line;
  };
  correct(storey, turn, {
    // Upstairs no door leads into the air.
    shows: (next) => openingAt(next, storey, opening.center)?.kind !== opening.kind,
    otherwise: "Η πόρτα θα άνοιγε στο κενό: χρειάζεται μπαλκόνι μπροστά της.",
  });
}

export function renameRoom(storey: number, place: Point, name: string): void {
  const isDrawn = store().project.floors.length > 0;
  correct(storey, () => nameRoom(placeOf(place), name.trim(), storey), {
    shows: (bim) => !isDrawn || roomAt(bim, storey, place) === name,
    otherwise: "Δεν βρέθηκε χώρος στο σημείο.",
  });
}

/** Forgets everything that was corrected on the active floor. */
export function clearCorrections(): void {
  inOneStep(() => {
    store().updateOverrides(emptyOverrides);
    store().rebuildBim();
  });
}

interface Check {
  shows(bim: BimModel): boolean;
  /** What the user is told when the model doesn't. */
  otherwise: string;
}

/**
 * Changes the drawing that serves a storey, builds the model anew and says what was done. A correction that the new
 * model doesn't show is taken back. Answers the new model, or null when nothing has changed.
 */
function correct(storey: number, change: () => string, check?: Check): BimModel | null {
  const takeBack = rememberProject();
  // The model takes the correction up: it asks nothing of the parameters.
  const { line, bim } = keepingStale(
    () =>
      inOneStep(() => {
        activateFloorOf(storey);
        return { line: change(), bim: store().rebuildBim() };
      }),
    ["params"],
  );
  if (bim && (!check || check.shows(bim))) {
    store().setError(null);
    store().toast(line);
    return bim;
  }
  takeBack();
  if (bim && check) refuse(check.otherwise);
  return null;
}

const placeOf = ([x, y]: Point) => ({ x, y });
