import { groundStoreyIndex } from "../bim/groundStorey";
import type { BimModel, Opening } from "../bim/model";
import { outlineOf, slabCovers, spaceAround } from "../bim/spaces";
import type { Ring } from "../geometry/polygon";
import { add, cross, mul, type Point, round, sub } from "../geometry/vector";

/** What lies immediately outside an opening. */
export interface Outside {
  kind: "interior" | "balcony" | "roof-below" | "drop" | "ground";
  /** How far it reaches, or how far down it goes; metres. */
  depth?: number;
  railing?: boolean;
  /** English, for a prompt. */
  text: string;
}

/** Seen from above the ground: a floor higher than the ground storey's. Basements count as ground. */
export function isUpperStorey(bim: BimModel, storey: number): boolean {
  const elevationOf = (index: number) => bim.storeys.find((one) => one.index === index)?.elevation ?? 0;
  return elevationOf(storey) > elevationOf(groundStoreyIndex(bim));
}

/** "3.0": prompts give levels with one decimal, always. */
export const levelText = (metres: number): string => round(metres, 1).toFixed(1);

/** Metres: a garden lower than that is seen from above. */
const STEP = 0.3;

/** What one meets beyond a wall, from its midpoint along its outward normal. */
export function outsideOfWall(
  bim: BimModel,
  storey: number,
  floorLevel: number,
  midpoint: Point,
  outwards: Point,
  openings: readonly Opening["kind"][],
): Outside {
  const beyond = add(midpoint, mul(outwards, 0.8));
  const rooms = bim.spaces.filter((space) => space.storey === storey);
  if (spaceAround(rooms, beyond)) {
    return { kind: "interior", text: "the opening leads to another room of the same floor" };
  }

  const upper = isUpperStorey(bim, storey);
  const above = floorLevel - (bim.groundLevel ?? 0);
  const level = levelText(above);
  const slabs = bim.slabs.filter((slab) => slabCovers(slab, beyond));

  const balcony = slabs.find((slab) => slab.kind === "balcony" && slab.storey === storey);
  if (balcony) {
    const reach = rayToPolygon(add(midpoint, mul(outwards, 0.05)), outwards, outlineOf(balcony), "far");
    const depth = reach === null ? 1.5 : round(reach, 1);
    const access = openings.includes("door") ? "a door opens onto" : "the window looks over";
    return {
      kind: "balcony",
      depth,
      railing: true,
      text: `${access} a ${depth} m deep balcony with a railing/parapet; beyond the railing the view is from ${level} m above the ground`,
    };
  }

  if (slabs.some((slab) => slab.kind === "floor" && slab.storey === storey)) {
    const text = upper
      ? `a terrace/veranda at this floor level continues outside (railing at its edge); the view beyond is from ${level} m above the ground`
      : "a ground-level terrace/veranda/porch continues outside, then the garden/yard";
    return { kind: "balcony", depth: 2.5, railing: upper, text };
  }

  if (!upper) {
    return {
      kind: "ground",
      depth: 0,
      text: `ground floor: directly outside is the ground (yard/garden/street as the surroundings say), ${
        above < STEP ? "at the same level" : `${level} m below the floor`
      }`,
    };
  }

  const below = slabs.filter((slab) => slab.storey < storey).map((slab) => slab.elevation);
  if (below.length > 0) {
    const drop = round(floorLevel - Math.max(...below), 1);
    return {
      kind: "roof-below",
      depth: drop,
      text: `no balcony: directly outside and ${drop} m below the sill lies the flat roof/terrace of the lower volume, and beyond it the surroundings seen from ${level} m height`,
    };
  }
  return {
    kind: "drop",
    depth: round(above, 1),
    text: `NO balcony — a plain facade window on the upper floor: the ground is ${level} m below; through it you see the surroundings at that height (neighbouring buildings, rooftops, street, trees), never a lawn at eye level`,
  };
}

/** Distance from o along the unit direction d to the nearest or farthest side of a ring; null when it meets none. */
export function rayToPolygon(o: Point, d: Point, ring: Ring, which: "near" | "far" = "near"): number | null {
  const crossings: number[] = [];
  ring.forEach((a, i) => {
    const side = sub(ring[(i + 1) % ring.length], a);
    const denominator = cross(d, side);
    if (Math.abs(denominator) < 1e-9) return;
    const t = cross(sub(a, o), side) / denominator;
    const s = cross(sub(a, o), d) / denominator;
    if (t > 0 && s >= 0 && s <= 1) crossings.push(t);
  });
  if (crossings.length === 0) return null;
  return which === "near" ? Math.min(...crossings) : Math.max(...crossings);
}
