import type { BimModel, Opening } from "../../shared/bim/model";
import { openingAt } from "../../shared/bim/openings/openingPlace";
import { overlap, placeOpening } from "../../shared/bim/openings/placeOpenings";
import { openingOfUser } from "../../shared/bim/plan/collect";
import { WallIndex } from "../../shared/bim/walls/wallIndex";
import type { Point } from "../../shared/geometry/vector";
import type { AddedOpening } from "../../shared/interpretation/record";
import type { Floor, Project } from "../../shared/project/project";
import { readName } from "../graphics/kit/names";

/** Below a storey's floor by so much, a click still means that storey. Metres. */
const FLOOR_REACH = 0.3;

/** The storey of a height in the model; 0 below all of them. */
export const storeyAtZ = ({ storeys }: Pick<BimModel, "storeys">, z: number): number =>
  storeys.findLast((storey) => storey.elevation <= z + FLOOR_REACH)?.index ?? 0;

/** Metres beside an opening in which a click still means it. */
const CLICK_REACH = 0.6;

/** The opening that a place on the plan means. */
export function openingNear(bim: BimModel, point: Point, storey?: number, reach = CLICK_REACH): Opening | null {
  const walls = new Map(bim.walls.map((wall) => [wall.id, wall]));
  const own = bim.openings.filter(({ wallId }) => storey === undefined || walls.get(wallId)?.storey === storey);
  return openingAt(own, ({ wallId }) => walls.get(wallId), point, reach) ?? null;
}

/** The openings of a storey that a new one would lie over. */
export function openingsUnder(bim: BimModel, storey: number, added: AddedOpening): Opening[] {
  const walls = bim.walls.filter((wall) => wall.storey === storey);
  const place = placeOpening(openingOfUser(added), new WallIndex(walls));
  if (!place) return [];
  const { wallIndex } = place;
  return bim.openings.filter(
    (opening) => opening.wallId === walls[wallIndex].id && overlap({ ...opening, wallIndex }, place),
  );
}

export const storeyOfOpening = ({ walls }: BimModel, { wallId }: Opening): number =>
  walls.find(({ id }) => id === wallId)?.storey ?? 0;

/**
 * A plan whose openings were stated takes no further ones; of one that was found a door may have been missed. A 3D plan
 * takes them on its sheets.
 */
export const canAddOpenings = ({ plan3d }: Pick<Project, "plan3d">, floor: Floor | undefined): boolean =>
  !plan3d && (!floor?.interpretation.plan || floor.interpretation.plan.found === true);

/** The opening that a scene element is a part of: its frame, a pane, a shutter, the sill. */
export const openingNamed = ({ openings }: BimModel, name: string): Opening | null =>
  openings.find(({ id }) => id === readName(name).id) ?? null;
