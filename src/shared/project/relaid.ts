import type { Annotation } from "../bim/annotation";
import type { StoredFit } from "../bim/elevations/storedFit";
import { elevationViews } from "../bim/elevations/views";
import type { BimModel, Point3, Rooms } from "../bim/model";
import { roomKeys } from "../bim/namesakes";
import { type BuildParams, DEFAULT_PARAMS, storeyPlanIds } from "../bim/params";
import { storeyAt } from "../bim/spaces";
import { halfTurn } from "../geometry/compass";
import { dot, type Point, rotate, sub } from "../geometry/vector";
import type { InterpretationOverrides } from "../interpretation/record";
import type { CameraType } from "../scene/camera";
import type { ContextSetup } from "../scene/setup";
import type { SiteImagery } from "../site/imagery";
import { buildingToSite } from "../site/placement";
import type { ProjectSite } from "../site/types";
import { type Motion, motionOf, STILL } from "./motion";
import type { AiImage, Floor, Pose, Project, RenderRecord } from "./project";

type Laid = Pick<Project, "floors" | "params">;

/** Where what lies on a storey goes when its floor moves, turns, grows or gets another number. */
interface Move extends Motion {
  storey: number;
  /** The storey stays, and has got another plan. */
  isReplaced?: boolean;
}

/** Of a storey's number; undefined for one that goes. */
type Moves = (storey: number) => Move | undefined;

/**
 * The project with other floors, or with the same ones elsewhere or in another order: all that lies on them goes along,
 * and what lies on a storey that goes, goes with it. The model stays as it is until it is built anew.
 */
export function relaid(given: Project, next: Laid): Project {
  const project = onChosenPlans(given);
  const floors = next.floors.map((floor) => {
    const from = project.floors.find(({ id }) => id === floor.id);
    return from ? withOverrides(floor, motionOf(from, floor)) : floor;
  });
  const plans = plansOf(given);
  const moves = movesBetween(given, plans, next);
  if (isAllStill(plans, moves)) return { ...project, ...next, floors };
  const isOwn = next.params?.storeyHeights === project.params?.storeyHeights;
  const params = next.params && isOwn ? withHeights(next.params, moves) : next.params;
  const rooms = project.lastRooms ?? project.bim;
  // What waits for a first building lies on none of its floors yet.
  return { ...(rooms ? withThings(project, rooms, moves) : project), floors, params };
}

/**
 * The same where the user has given the storeys other plans. They are chosen one after the other: what lies on them
 * follows when all is said.
 */
export function onChosenPlans({ laidOn, ...project }: Project): Project {
  const { floors, bim, lastRooms: rooms = bim } = project;
  const isKnown = laidOn?.every((id) => floors.some((floor) => floor.id === id));
  if (!laidOn || !rooms || !isKnown) return project;
  const moves = movesBetween(project, laidOn, project);
  return isAllStill(laidOn, moves) ? project : withThings(project, rooms, moves);
}

/** What belongs to its rooms waits for the next one's. */
export const withoutModel = ({ bim, lastRooms = bim ?? undefined }: Project): Pick<Project, "bim" | "lastRooms"> => ({
  bim: null,
  ...(lastRooms && { lastRooms: { storeys: lastRooms.storeys, spaces: lastRooms.spaces } }),
});

/** `old` are the plans that served the storeys before. */
function movesBetween(before: Laid, old: readonly string[], after: Laid): Moves {
  const now = plansOf(after);
  const hasStayed = (id: string, storey: number) =>
    old.length === now.length && old[storey] === id && now[storey] === id;
  const raised = (after.params?.basements ?? 0) - (before.params?.basements ?? 0);
  const inPlace = (storey: number): Move => ({ ...STILL, storey: storey + raised });
  const known = old.map((id, storey) => {
    const [from, to] = [before, after].map(({ floors }) => floors.find((floor) => floor.id === id));
    if (!from || !to) return undefined;
    if (hasStayed(id, storey)) return { storey, ...motionOf(from, to) };
    const storeysIn = (plans: readonly string[]) =>
      plans.flatMap((other, index) => (other === id && !hasStayed(id, index) ? [index] : []));
    const place = storeysIn(now)[storeysIn(old).indexOf(storey)];
    // A storey that was like the one below has got its own plan.
    if (place === undefined) return { ...inPlace(storey), isReplaced: storey + raised in now };
    return { storey: place, ...motionOf(from, to) };
  });
  // What waits for a storey that isn't built keeps its height above the ground floor.
  return (storey) => (storey in known ? known[storey] : inPlace(storey));
}

export const plansOf = ({ floors, params }: Laid): string[] =>
  floors.length === 0 ? [] : storeyPlanIds(floors, params ?? DEFAULT_PARAMS);

const isAllStill = (plans: readonly string[], moves: Moves): boolean =>
  plans.every((_, storey) => {
    const move = moves(storey);
    return move?.storey === storey && isStill(move) && !move.isReplaced;
  });

const isStill = ({ place }: Motion): boolean => place === STILL.place;

/** Notes, cameras, what the elevations told, and the ground under the house. */
function withThings(project: Project, rooms: Rooms, moves: Moves): Project {
  const { annotations, waitingNotes, fit, site, ai, bim } = project;
  const ground = moves(project.params?.basements ?? 0);
  const isElsewhere = ground && !isStill(ground);
  const carried = (note: Annotation): Annotation[] => {
    const move = moves(note.storey);
    if (!move) return [];
    const rotationDeg = note.rotationDeg === null ? null : halfTurn(note.rotationDeg + move.turnedBy);
    return [{ ...note, storey: move.storey, position: move.place(note.position), rotationDeg }];
  };
  const { scene, ...pictures } = movedViews(project, rooms, moves, ground);
  return {
    ...project,
    ...pictures,
    lastRooms: movedRooms(rooms, moves),
    annotations: annotations.flatMap(carried),
    ...(waitingNotes && { waitingNotes: waitingNotes.flatMap(carried) }),
    ...(fit && { fit: movedFit(fit, moves, isElsewhere ? ground : STILL, bim) }),
    scene: scene && isElsewhere ? { ...scene, context: withGroundUnder(scene.context, ground) } : scene,
    ...(isElsewhere && {
      site: site && underMoved(site, ground),
      ai: ai?.site?.satellite ? { ...ai, site: withSatelliteUnder(ai.site, ground) } : ai,
    }),
  };
}

/** Entries with a place on a storey. */
function along<Item extends { storey: number; x: number; y: number }>(items: readonly Item[], moves: Moves): Item[] {
  return items.flatMap((item) => {
    const move = moves(item.storey);
    if (!move) return [];
    const [x, y] = move.place([item.x, item.y]);
    return [{ ...item, storey: move.storey, x, y }];
  });
}

function movedRooms(rooms: Rooms, moves: Moves): Rooms {
  const { storeys, spaces } = rooms;
  const keys = roomKeys(rooms);
  const placed = <Item>(
    items: readonly Item[],
    storeyOf: (item: Item) => number,
    at: (item: Item, move: Move) => Item,
  ) =>
    items.flatMap((item) => {
      const move = moves(storeyOf(item));
      return move ? [at(item, move)] : [];
    });
  return {
    storeys: placed(
      storeys,
      ({ index }) => index,
      (one, { storey }) => ({ ...one, index: storey }),
    ),
    spaces: placed(
      spaces,
      ({ storey }) => storey,
      (room, { storey, place, isReplaced }) => ({
        ...room,
        ...(isReplaced && { isReplaced }),
        key: keys.get(room),
        storey,
        polygon: room.polygon.map(place),
        boundary: room.boundary.map(place),
        centroid: place(room.centroid),
      }),
    ),
  };
}

/** The cameras, and where they stood for the pictures that were made of them. */
function movedViews({ scene, renders, aiImages }: Project, rooms: Rooms, moves: Moves, ground: Move | undefined) {
  const top = Math.max(...rooms.storeys.map(({ elevation, height }) => elevation + height));
  const types = new Map(scene?.cameras.map(({ id, type }) => [id, type]));
  const moved = <View extends Pose>(view: View, type: CameraType = "exterior"): View | undefined => {
    const move = type === "interior" ? moves(storeyAt(rooms, view.position[2])) : (ground ?? STILL);
    if (!move || isStill(move)) return move && view;
    // What looks from above rises with its distance.
    const at = ([x, y, z]: Point3): Point3 => [...move.place([x, y]), z > top ? top + (z - top) * move.grown : z];
    return { ...view, position: at(view.position), target: at(view.target) };
  };
  const seenFrom = <Picture extends RenderRecord | AiImage>(picture: Picture): Picture => {
    const view = picture.view && moved(picture.view, types.get(picture.cameraId));
    return view && view !== picture.view ? { ...picture, view } : picture;
  };
  return {
    scene: scene && { ...scene, cameras: scene.cameras.flatMap((camera) => moved(camera, camera.type) ?? []) },
    renders: renders.map(seenFrom),
    aiImages: aiImages.map(seenFrom),
  };
}

function movedFit(fit: StoredFit, moves: Moves, ground: Motion, bim: BimModel | null): StoredFit {
  const turnOf = (storey: number) => ((moves(storey)?.turnedBy ?? 0) * Math.PI) / 180;
  return {
    ...fit,
    openings: along(fit.openings, moves),
    removed: along(fit.removed, moves),
    added: along(fit.added, moves),
    walls: along(
      fit.walls.map((wall) => ({ ...wall, angle: (wall.angle + turnOf(wall.storey) + 2 * Math.PI) % Math.PI })),
      moves,
    ),
    sheets: isStill(ground) ? fit.sheets : fit.sheets.map(alignedAnew(ground, bim)),
  };
}

/** A drawn elevation stays on its side of the house. In another unit, or without a model, its place is found anew. */
function alignedAnew(ground: Motion, bim: BimModel | null): (sheet: StoredFit["sheets"][number]) => typeof sheet {
  const turn = (ground.turnedBy * Math.PI) / 180;
  const before = elevationViews(bim ?? { walls: [] });
  const walls = bim?.walls.map((wall) => ({ ...wall, start: ground.place(wall.start), end: ground.place(wall.end) }));
  const after = elevationViews({ walls: walls ?? [] });
  const origin = ground.place([0, 0]);
  return ({ align, ...sheet }) => {
    const side = align && before[align.view] && rotate(before[align.view].u, turn);
    const view = side && after.find(({ u }) => dot(u, side) > 0.9);
    if (!view || !walls || ground.grown !== 1) return sheet;
    return { ...sheet, align: { ...align, view: view.index, dx: align.dx - dot(origin, view.u) } };
  };
}

const SMALLEST_GROUND = 60;

const withGroundUnder = (context: ContextSetup, { grown }: Motion): ContextSetup =>
  grown === 1 ? context : { ...context, groundSize: Math.max(SMALLEST_GROUND, context.groundSize * grown) };

/** The survey's point that lay under the origin of the house lies under its new place. */
function underMoved(site: ProjectSite, { place, turnedBy }: Motion): ProjectSite {
  const rotationDeg = halfTurn(site.rotationDeg + turnedBy);
  const anchor = sub(buildingToSite([0, 0], site), buildingToSite(place([0, 0]), { anchor: [0, 0], rotationDeg }));
  return { ...site, anchor, rotationDeg };
}

const withSatelliteUnder = (imagery: SiteImagery, { place }: Motion): SiteImagery => ({
  ...imagery,
  satellite: imagery.satellite && { ...imagery.satellite, anchorModel: place(imagery.satellite.anchorModel) },
});

/** The user's corrections keep their place on the plan. */
export function withOverrides(floor: Floor, motion: Motion): Floor {
  const { overrides } = floor.interpretation;
  if (!overrides || isStill(motion)) return floor;
  const carried = <Item extends { x: number; y: number }>(items: readonly Item[]): Item[] =>
    items.map((item) => {
      const [x, y]: Point = motion.place([item.x, item.y]);
      return { ...item, x, y };
    });
  const { extraOpenings, removedOpenings, roomNames, openingKinds } = overrides;
  const moved: InterpretationOverrides = {
    ...overrides,
    extraOpenings: carried(extraOpenings),
    removedOpenings: carried(removedOpenings),
    roomNames: carried(roomNames),
    ...(openingKinds && { openingKinds: carried(openingKinds) }),
  };
  return { ...floor, interpretation: { ...floor.interpretation, overrides: moved } };
}

/** A typed height belongs to its storey; those without one take the usual height. */
function withHeights(params: BuildParams, moves: Moves): BuildParams {
  const { storeyHeights } = params;
  if (!storeyHeights || storeyHeights.every((_, storey) => moves(storey)?.storey === storey)) return params;
  const heights: number[] = [];
  for (const [storey, height] of storeyHeights.entries()) {
    const now = moves(storey)?.storey;
    if (now !== undefined) heights[now] = height;
  }
  return { ...params, storeyHeights: Array.from(heights, (height) => height ?? 0) };
}
