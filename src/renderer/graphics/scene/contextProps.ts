import type { Group } from "three";
import { groundStoreyIndex } from "../../../shared/bim/groundStorey";
import type { BimModel, Opening, Space, Wall } from "../../../shared/bim/model";
import { isPorch } from "../../../shared/bim/outside/indoors";
import { modelIndex } from "../../../shared/bim/outside/modelIndex";
import { outwardOf } from "../../../shared/bim/outside/outwardSide";
import { roomFunctionOf } from "../../../shared/bim/roomFunctions";
import { slabCovers } from "../../../shared/bim/spaces";
import { bboxCenter } from "../../../shared/geometry/box";
import { pointInPolygon } from "../../../shared/geometry/polygon";
import { add, dist, mul, norm, type Point, perp, sub } from "../../../shared/geometry/vector";
import { foliage, leafy } from "../furniture/foliage";
import { isPatioDoor } from "../kit/patioDoors";
import { plainMaterial } from "../kit/plainMaterial";
import { box, solid, upright } from "../kit/solids";
import type { SceneBuild } from "../kit/types";
import { carFigure, personFigure } from "./figures";
import { groundHeightOf } from "./onGround";
import { treesOnLawn } from "./trees";

const PLANTER = plainMaterial("Ζαρντινιέρα", "#8d8a84", 0.9, { pattern: "concrete", patternScale: 0.5 });
const BUSH = plainMaterial("Φύλλωμα", "#4b7a3a", 0.9, { pattern: "grass", patternScale: 0.5 });
const CAR = { length: 4.4, width: 1.8, cabin: { length: 2.3, width: 1.65, x: -0.2 }, axle: 1.4 };

/** People, planters and a car before the entrance, which tell the size of the building. */
export function addContextProps({ bim, setup: { context }, pool, root, geometries }: SceneBuild): void {
  const people = Math.max(0, context.people ?? 0);
  if (people === 0 && !context.car && !context.planters) return;
  const heightAt = groundHeightOf(bim);
  const { door, outward } = entranceOf(bim);
  const right: Point = mul(perp(outward), -1);
  const pools = (bim.siteElements ?? []).filter(({ kind }) => kind === "pool");
  const crowns = context.trees ? crownsRound(bim) : [];
  const isTaken = (place: Point, reach = 0) =>
    bim.slabs.some((slab) => slab.kind !== "balcony" && slabCovers(slab, place)) ||
    pools.some(({ polygon }) => pointInPolygon(place, polygon)) ||
    crowns.some((crown) => dist(crown.place, place) < crown.radius + reach);
  /**
   * Metres out of the door and to its right, seen from inside, or to its left where a wing of the house or a pool lies,
   * or else nearer, or beyond the porch. Trees leave it so much room.
   */
  const before = (out: number, aside: number, reach?: number): Point => {
    const places = [out, out / 2, out + 2].flatMap((far) =>
      [aside, -aside].map((side) => add(door, add(mul(outward, far), mul(right, side)))),
    );
    return places.find((place) => !isTaken(place, reach)) ?? places[0];
  };
  const place = (figure: Group, [x, y]: Point, angle: number, name: string) => {
    figure.position.set(x, y, heightAt(x, y));
    figure.rotation.z = angle;
    figure.name = name;
    root.add(figure);
  };

  const towardsHouse = Math.atan2(-outward[1], -outward[0]);
  const figures = [
    { height: 1.75, at: before(2.2, 0), angle: towardsHouse },
    { height: 1.65, at: before(3, 0.9), angle: towardsHouse + 0.4 },
    { height: 1.2, at: before(5.5, -2.5), angle: towardsHouse + Math.PI / 2 },
  ];
  for (const { height, at, angle } of figures.slice(0, people)) {
    place(personFigure(height, pool, geometries), at, angle, "prop:person");
  }

  if (context.planters) {
    for (const side of [-1, 1]) {
      const [x, y] = add(door, add(mul(outward, 0.9), mul(right, 1.1 * side)));
      if (isTaken([x, y])) continue;
      const ground = heightAt(x, y);
      const bush = upright(solid(foliage(0.42), leafy(pool.outdoors(BUSH)), geometries));
      bush.position.set(x, y, ground + 0.95);
      root.add(box(0.6, 0.6, 0.55, x, y, ground + 0.275, pool.outdoors(PLANTER), geometries), bush);
    }
  }

  if (context.car) {
    const road = bim.site?.roads.find((line) => line.length >= 2);
    const along = road ? sub(road[1], road[0]) : mul(right, -1);
    const at = road ? mul(add(road[0], road[1]), 0.5) : before(9, 3, CAR.length / 2);
    place(carFigure(CAR, pool, geometries), at, Math.atan2(along[1], along[0]), "prop:car");
  }
}

/** Where the trees of the picture stand: the survey's, or those on the lawn. */
const crownsRound = (bim: BimModel): { place: Point; radius: number }[] =>
  bim.site?.terrain
    ? bim.site.trees.map(({ position, radius }) => ({ place: position, radius }))
    : treesOnLawn(bim).map(({ place, shape }) => ({ place, radius: shape.crown.radius }));

/** The front door of the ground storey; without an outer door, the middle of the building's south side. */
function entranceOf(bim: BimModel): { door: Point; outward: Point } {
  const ground = groundStoreyIndex(bim);
  const walls = new Map(bim.walls.map((wall) => [wall.id, wall]));
  const doors = bim.openings.flatMap((opening) => {
    const wall = walls.get(opening.wallId);
    if (opening.kind !== "door" || wall?.storey !== ground) return [];
    const along = norm(sub(wall.end, wall.start));
    const door = add(wall.start, mul(along, opening.offset + opening.width / 2));
    const outward = wall.isExterior ? outwardOf(wall, bim) : towardsPorch(wall, door, bim);
    return outward ? [{ door, outward, isFront: isFrontDoor(opening, wall, door, outward, bim) }] : [];
  });
  const [x] = bboxCenter(bim.bbox);
  return doors.find(({ isFront }) => isFront) ?? doors[0] ?? { door: [x, bim.bbox.minY], outward: [0, -1] };
}

/** A porch is a room of its own: the wall behind it counts as an inner one. */
function towardsPorch(wall: Wall, door: Point, bim: BimModel): Point | undefined {
  const left = perp(norm(sub(wall.end, wall.start)));
  return [left, mul(left, -1)].find((outward) => {
    const [outside, inside] = [1, -1].map((side) => roomBeside(wall, door, mul(outward, side), bim));
    return outside && inside && isPorch(outside, bim) && !isPorch(inside, bim);
  });
}

const roomBeside = (wall: Wall, door: Point, outward: Point, bim: BimModel): Space | undefined =>
  modelIndex(bim).roomAt(wall.storey, add(door, mul(outward, wall.thickness / 2 + 0.3)));

/** Metres; a narrower one is the pane beside a door, a wider one a garage's. */
const FRONT_DOOR = { least: 0.7, most: 2.2 };

/** Nobody comes in through the garage, over a balcony or by the glass doors of the garden. */
function isFrontDoor(opening: Opening, wall: Wall, door: Point, outward: Point, bim: BimModel): boolean {
  const { width } = opening;
  if (width < FRONT_DOOR.least || width > FRONT_DOOR.most || isPatioDoor(opening, wall, bim)) return false;
  const before = add(door, mul(outward, wall.thickness / 2 + 0.3));
  const isOnBalcony = bim.slabs.some((slab) => slab.kind === "balcony" && slabCovers(slab, before));
  return !isOnBalcony && roomFunctionOf(roomBeside(wall, door, mul(outward, -1), bim)?.name) !== "garage";
}
