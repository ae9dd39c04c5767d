import { distPointSeg } from "../../geometry/segment";
import { add, type Point, round, sub } from "../../geometry/vector";
import type { FurniturePiece } from "../../interpretation/record";
import type { Wall } from "../plan/openingsOnWalls";
import type { FurnitureCandidate } from "./candidates";
import { BACK, KIND_OF, type NamedKind, OTHER_LABEL } from "./vocabulary";

/**
 * A piece of furniture of a plan, in local metres. Its angle is the direction of its longer side, its x axis; a back that
 * is short lies at the -x end, one that is long on the +y side.
 */
export interface PlanPiece extends FurniturePiece {
  kind: NamedKind | "generic";
  /** Drawn, seen by the AI, or placed by the user. */
  from: "cad" | "claude" | "user";
}

export interface CandidateLabel {
  n: number;
  is: string;
}

/** A piece without a drawn object. */
export interface ExtraPiece {
  kind: string;
  center: Point;
  /** Along x and along y before it is turned. */
  size: Point;
  angleDeg: number;
}

/** What the user has changed of the piece that a drawn object became. */
export interface PieceEdit {
  center?: Point;
  size?: Point;
  angle?: number;
  look?: string;
  /** For pieces that are none of the kinds: the user's own words. */
  label?: string;
  height?: number;
}

const ROUND_KINDS: ReadonlySet<string> = new Set<NamedKind>(["round_table", "plant", "stool"]);

/** The pieces that labelled objects are, each with its back to the nearest wall, then those that are drawn nowhere. */
export function furnitureFromLabels(
  candidates: readonly FurnitureCandidate[],
  labels: readonly CandidateLabel[],
  walls: readonly Wall[],
  extra: readonly ExtraPiece[] = [],
  edits: Readonly<Record<number, PieceEdit>> = {},
): PlanPiece[] {
  const labelOf = new Map(labels.map(({ n, is }) => [n, is]));
  const drawn = candidates.flatMap((candidate): PlanPiece[] => {
    const { n, center } = candidate;
    const kind = kindOf(labelOf.get(n) ?? "none");
    if (!kind) return [];
    const [long, short] = candidate.size;
    const size: Point = ROUND_KINDS.has(kind) ? [Math.max(long, short), Math.max(long, short)] : [long, short];
    const edit = edits[n] ?? {};
    const label = edit.label?.trim();
    const angle = edit.angle ?? turnedToWall(kind, center, size, candidate.angle, walls);
    return [
      {
        id: `c${n}`,
        kind,
        center: edit.center ?? center,
        size: edit.size ?? size,
        angle: round(angle, 4),
        from: "cad",
        ...(edit.look && { look: edit.look }),
        ...(kind === "generic" && label && { label }),
        ...(kind === "generic" && edit.height && edit.height > 0 && { height: edit.height }),
      },
    ];
  });
  return [...drawn, ...extra.flatMap((piece, i) => extraPiece(piece, `x${i + 1}`, walls))];
}

const kindOf = (label: string): PlanPiece["kind"] | undefined =>
  label === OTHER_LABEL ? "generic" : KIND_OF.get(label);

function extraPiece({ kind: label, center, size: [w, d], angleDeg }: ExtraPiece, id: string, walls: readonly Wall[]) {
  const kind = label === "generic" ? label : kindOf(label);
  if (!kind || !(w > 0.2 && d > 0.15 && w < 5)) return [];
  const size: Point = [Math.max(w, d), Math.min(w, d)];
  const angle = ((d > w ? angleDeg + 90 : angleDeg) * Math.PI) / 180;
  const turned = round(turnedToWall(kind, center, size, angle, walls), 4);
  return [{ id, kind, center, size, angle: turned, from: "claude" as const }];
}

/** Metres by which the other side must be nearer to a wall before a piece is turned. */
const CLEARLY = 0.02;

/** The angle, or its opposite when that brings the piece's back to the wall. */
function turnedToWall(kind: string, center: Point, size: Point, angle: number, walls: readonly Wall[]): number {
  const back = BACK.get(kind);
  if (!back) return angle;
  const [u, half] = back === "short" ? [angle + Math.PI, size[0] / 2] : [angle + Math.PI / 2, size[1] / 2];
  const toBack: Point = [Math.cos(u) * half, Math.sin(u) * half];
  const behind = distToWalls(add(center, toBack), walls);
  const before = distToWalls(sub(center, toBack), walls);
  return before + CLEARLY < behind ? angle + Math.PI : angle;
}

const distToWalls = (p: Point, walls: readonly Wall[]): number =>
  walls.reduce(
    (least, { a, b, thickness }) => Math.min(least, Math.max(0, distPointSeg(p, a, b) - thickness / 2)),
    Number.POSITIVE_INFINITY,
  );
