import { boxOfLine, findByPlace } from "../../bim/geometry/boxIndex";
import {
  commonThicknesses,
  networks,
  type Strip,
  stripsLength,
  wallStrips as stripsWithoutLinesBetween,
} from "../../bim/roles/wallStrips";
import { midpoint, type Stretch } from "../../bim/walls/measures";
import { clip, lat, lengthOf, lineOf, parallel, SIN2, stretchOf, unionLen } from "./lineMath";
import type { TraceWall } from "./planTrace";
import type { WallStrip, WallStrips } from "./wallStrips";

/** Metres. Shorter walls of an odd thickness are rather furniture. */
const SHORTEST_ODD = 0.8;
/** What hangs together for longer is no furniture, and in a small plan this share of its longest part will do. */
const LONGEST_FURNITURE = 4.5;
const SMALLEST_SHARE = 0.15;

/**
 * The walls of a plan as far as its lines alone tell them, whatever layers they lie on: strips that hang together. Walls
 * have a few thicknesses, or several layers; furniture stands by itself.
 */
export function likelyWalls(found: WallStrips): TraceWall[] {
  const layered = layeredWalls(found);
  const lines = found.lines.filter(({ pattern }) => !pattern);
  const near = findByPlace(layered, boxOfStrip);
  const single = stripsWithoutLinesBetween(lines).filter((strip) => !isPartOf(strip, near(boxOfStrip(strip), BESIDE)));
  const all = [...layered, ...single];
  const isCommon = commonThicknesses(all);
  const isLayered = new Set(layered);
  const parts = networks(
    all.filter((strip) => isCommon(strip) || (isLayered.has(strip) && strip.length > SHORTEST_ODD)),
  );
  const longest = parts.reduce((most, part) => Math.max(most, stripsLength(part)), 0);
  return (
    parts
      .filter((part) => stripsLength(part) >= Math.min(LONGEST_FURNITURE, SMALLEST_SHARE * longest))
      .flat()
      // Every wall may be an outer one, with windows in its gaps.
      .map(({ a, b, thickness }) => ({ a, b, thickness, exterior: true }))
  );
}

const boxOfStrip = ({ a, b }: Strip) => boxOfLine(a, b);

const THINNEST_LAYERED = 0.12;
const THICKEST_LAYERED = 0.45;
/** How far the centre line of a part lies beside that of its wall at most. */
const BESIDE = THICKEST_LAYERED / 2;
/** Wider layers have room for a shelf. */
const WIDEST_LAYER = 0.17;

/** Strips that other faces run through all along: walls of several layers, and windows. Only the widest ones. */
function layeredWalls(found: WallStrips): Strip[] {
  const layered = found.strips
    .filter((strip) => strip.t >= THINNEST_LAYERED && strip.t <= THICKEST_LAYERED && isLayered(strip, found))
    .map(({ a, b, t, len, i, j }): Strip => ({ a, b, thickness: t, length: len, faces: [i, j] }))
    .sort((p, q) => q.thickness * q.length - p.thickness * p.length);
  const places = new Map(layered.map((strip, i) => [strip, i]));
  const near = findByPlace(layered, boxOfStrip);
  const gone = new Set<Strip>();
  return layered.filter((strip, i) => {
    const larger = near(boxOfStrip(strip), BESIDE).filter((other) => !gone.has(other) && (places.get(other) ?? i) < i);
    if (!isPartOf(strip, larger)) return true;
    gone.add(strip);
    return false;
  });
}

function isLayered(strip: WallStrip, { lines, near }: WallStrips): boolean {
  const half = strip.t / 2;
  /** The faces inside, each with the pieces that openings leave of it. */
  const inside: { offset: number; stretches: Stretch[] }[] = [];
  for (const k of near(strip.i, strip.t)) {
    const line = lines[k];
    if (line.pattern || !parallel(strip.d, line.d, SIN2)) continue;
    const offset = lat(strip, midpoint(line.a, line.b));
    if (Math.abs(offset) > half - 0.01) continue;
    const stretch = clip(stretchOf(strip, line), 0, strip.len);
    const face = inside.find((other) => Math.abs(other.offset - offset) < 0.015);
    if (face) face.stretches.push(stretch);
    else inside.push({ offset, stretches: [stretch] });
  }
  const offsets = inside.filter(({ stretches }) => unionLen(stretches) >= 0.6 * strip.len).map(({ offset }) => offset);
  if (offsets.length === 0) return false;
  const faces = [-half, ...offsets.sort((p, q) => p - q), half];
  return faces.every((offset, i) => i === 0 || offset - faces[i - 1] <= WIDEST_LAYER);
}

/** Whether the strip lies within the body of a wall. */
const isPartOf = (strip: Strip, walls: readonly Strip[]): boolean =>
  walls.some((wall) => {
    const line = lineOf(wall);
    const aside = Math.abs(lat(line, midpoint(strip.a, strip.b)));
    return (
      aside + strip.thickness / 2 <= wall.thickness / 2 + 0.02 &&
      parallel(line.d, lineOf(strip).d, SIN2) &&
      lengthOf(clip(stretchOf(line, strip), 0, line.length)) >= 0.7 * strip.length
    );
  });
