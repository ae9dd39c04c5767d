/*
 * Turns the sheet and an analysed view into the lines of an image prompt. The camera type chooses
 * the path: outside views place the items around the frame, rooms describe their floor and what
 * lies beyond each wall with openings. Both paths look items up by compass direction and word them
 * through `describe`, so a change there shows in both.
 */
import { round } from "../geometry/vector";
import { COMPASS_EN, type Compass, compassOf } from "./compass";
import { levelText } from "./outsideOfWall";
import type { SurroundingItem, SurroundingsSheet } from "./surroundings";
import { type SeenWall, type ViewGeometry, wallsLookingOut } from "./viewGeometry";

/** What a view must show of the surroundings: the English lines of an image prompt, possibly none. */
export function surroundingsForView(sheet: SurroundingsSheet | null | undefined, view: ViewGeometry): string {
  // Trailing dots and spaces are cut because a full stop follows: "Πλάκα. " becomes "Setting:
  // Πλάκα."
  const setting = sheet?.neighbourhood ? [`Setting: ${sheet.neighbourhood.replace(/[.\s]+$/, "")}.`] : [];
  // Must come before the check for an empty sheet, since a room has lines to give even without
  // one.
  if (view.cameraType === "interior") return [...setting, ...interiorOutsideLines(sheet, view)].join("\n");
  if (!sheet?.items.length) return "";
  return [...setting, ...exteriorLines(sheet, view)].join("\n");
}

function exteriorLines(sheet: SurroundingsSheet, view: ViewGeometry): string[] {
  // A direction without items yields no line. Items in directions that the view doesn't name are
  // left out: looking north, that is the south-east and south-west.
  const lines = (dir: Compass, place: string) => itemsTowards(sheet, dir).map((item) => `${place} — ${item}`);
  const { left, right, behind } = view;
  // A weight of 0.71 is written as 71 %.
  const facades = view.facades.map(({ facade, weight }) => `${COMPASS_EN[facade]} (${round(weight * 100, 0)} %)`);
  const looking = `The camera looks towards ${COMPASS_EN[compassOf(view.bearing)]}.`;
  return [
    ...view.background.flatMap((dir) => lines(dir, `beyond the building towards ${COMPASS_EN[dir]}`)),
    ...lines(left, `left edge of frame (${COMPASS_EN[left]})`),
    ...lines(right, `right edge of frame (${COMPASS_EN[right]})`),
    ...lines(behind, `behind the camera (${COMPASS_EN[behind]}, NOT visible, only its light/shadow)`),
    ...(facades.length > 0 ? [`Visible facades: ${facades.join(", ")}. ${looking}`] : []),
  ];
}

const itemsTowards = (sheet: SurroundingsSheet | null | undefined, dir: Compass): string[] =>
  (sheet?.items ?? []).filter((item) => item.dir === dir).map(describe);

function describe({ kind, distance, height, text }: SurroundingItem): string {
  const away = distance === undefined ? "" : ` ~${distance} m`;
  // A height of 0 is left out like a missing one, whereas a distance of 0 is printed as "~0 m".
  return `${kind}${away}${height ? `, ${height} m high` : ""}: ${text}`;
}

/** The floor that a room lies on, and what each of its openings looks out on. */
export function interiorOutsideLines(sheet: SurroundingsSheet | null | undefined, view: ViewGeometry): string[] {
  if (view.cameraType !== "interior") return [];
  return [...floorLine(view), ...wallsLookingOut(view).map((wall) => openingLine(wall, sheet, view))];
}

function floorLine({ storey, storeyName, floorLevel, storeysAbove, upperFloor }: ViewGeometry): string[] {
  // Compared with `undefined` because 0 is the level of the ground floor.
  if (floorLevel === undefined) return [];
  const floor = `FLOOR: ${storeyName ?? `storey ${storey}`} — finished floor ${levelText(floorLevel)} m above the ground floor`;
  const above = storeysAbove ? `, ${storeysAbove} storey(s) above` : ", top floor";
  const height = upperFloor
    ? ". Everything seen through the openings is seen from this height: horizon lower in the frame than at ground level, tops of trees and neighbouring roofs at eye level, street/garden only far below in the lower part of the opening."
    : ".";
  return [floor + above + height];
}

function openingLine(wall: SeenWall, sheet: SurroundingsSheet | null | undefined, view: ViewGeometry): string {
  const compass = COMPASS_EN[wall.orientation];
  // A wall with both a window and a door is called by its window.
  const what = wall.openings.includes("window") ? "window(s)" : "door";
  const next = wall.outside ? `${wall.outside.text}. ` : "";
  const items = itemsTowards(sheet, wall.orientation);
  // Used only when the sheet has no item in this direction. Upstairs it rules out a garden at eye
  // level.
  const plausible = view.upperFloor
    ? "urban/suburban view from this height (rooftops, neighbouring facades, trees) — NOT a garden at eye level"
    : "yard/street at ground level";
  const beyond =
    items.length > 0
      ? `Beyond, towards the ${compass}: ${items.join("; ")}.`
      : `The surroundings sheet says nothing about the ${compass}: show a plausible Greek ${plausible}, consistent with the other views.`;
  return `OUTSIDE the ${compass} ${what}: ${next}${beyond}`;
}
