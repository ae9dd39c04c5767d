import { elevationViews } from "../bim/elevations/views";
import { type BuildParams, DEFAULT_PARAMS } from "../bim/params";
import { angDiff, bearingOf, COMPASS8, type Compass, compassOf } from "../geometry/compass";
import { withSideNames } from "../scene/exteriorCameras";
import { FACADES, type Facade } from "../scene/viewGeometry";
import type { Project } from "./project";
import { plansOf } from "./relaid";

/**
 * The project with other parameters. Where they turn the north, what is known by its compass direction stays on its side
 * of the house: the names of the outside views, the sheets of the facades, and the walls that furniture stands at.
 * Where they give the storeys other plans, it tells what these were.
 */
export function withParams(before: Project, params: BuildParams): Project {
  const plans = plansOf(before);
  const isOther = plansOf({ ...before, params }).some((id, storey) => storey in plans && id !== plans[storey]);
  const project = isOther ? { laidOn: plans, ...before } : before;
  const { scene, ai } = project;
  const [from, to] = [project.params ?? DEFAULT_PARAMS, params].map(({ northAngleDeg }) => northAngleDeg);
  if (from === to) return { ...project, params };
  const turned = turnedSides(project, from, to);
  const rooms = Object.entries(ai?.rooms ?? {}).map(([name, sheet]) => {
    const items = sheet.items.map((item) => (item.wall ? { ...item, wall: compassOf(turned(item.wall)) } : item));
    return [name, { ...sheet, items }];
  });
  const ofFacades = (sides: object) =>
    Object.fromEntries(Object.entries(sides).map(([side, word]) => [facadeAt(turned(side as Compass)), word]));
  return {
    ...project,
    params,
    scene: scene && { ...scene, cameras: withSideNames(scene.cameras, to) },
    ...(ai && {
      ai: {
        ...ai,
        ...(ai.rooms && { rooms: Object.fromEntries(rooms) }),
        ...(ai.facades && { facades: ofFacades(ai.facades) }),
        ...(ai.facadeImages && { facadeImages: ofFacades(ai.facadeImages) }),
      },
    }),
  };
}

const facadeAt = (bearing: number): Facade => FACADES[Math.round(bearing / 90) % 4];

/** The new bearing of the side of the house that had a direction: slow turns end where a quick one does. */
function turnedSides({ bim }: Project, from: number, to: number): (direction: Compass) => number {
  const sides = elevationViews(bim ?? { walls: [] }).map(({ d: [x, y] }) => ({
    before: bearingOf(-x, -y, from),
    now: bearingOf(-x, -y, to),
  }));
  return (direction) => {
    const apart = ({ before }: { before: number }) => angDiff(before, 45 * COMPASS8.indexOf(direction));
    return sides.reduce((best, side) => (apart(side) < apart(best) ? side : best)).now;
  };
}
