import type { Point } from "../geometry/vector";
import { blockOf, type DxfEntity, type DxfModel } from "./model";

export interface Seg {
  a: Point;
  b: Point;
  length: number;
}
export interface Swing {
  radius: number;
  weight: number;
}

const D = (p: Point, q: Point) => Math.hypot(p[0] - q[0], p[1] - q[1]);

/** Every list of entities that is drawn, with the factors at which it is drawn. */
export function containers(
  m: Pick<DxfModel, "entities" | "blocks">,
): { entities: readonly DxfEntity[]; scales: Map<number, number> }[] {
  const found = new Map<string, Map<number, number>>();
  const walk = (entities: readonly DxfEntity[], scale: number, count: number, depth: number) => {
    const inserts = new Map<string, number>();
    for (const e of entities)
      if (e.kind === "insert") {
        const key = `${Math.sqrt(Math.abs(e.scale[0] * e.scale[1])).toPrecision(3)} ${e.name}`;
        inserts.set(key, (inserts.get(key) ?? 0) + 1);
      }
    for (const [key, n] of inserts) {
      const cut = key.indexOf(" ");
      const name = key.slice(cut + 1);
      const s = scale * Number(key.slice(0, cut));
      const def = blockOf(m.blocks, name);
      if (!def || depth > 4) continue;
      const scales = found.get(name) ?? new Map<number, number>();
      found.set(name, scales);
      const k = Number(s.toPrecision(3));
      const seen = scales.has(k);
      scales.set(k, (scales.get(k) ?? 0) + n * count);
      if (!seen) walk(def.entities, s, n * count, depth + 1);
    }
  };
  walk(m.entities, 1, 1, 0);
  return [
    { entities: m.entities, scales: new Map([[1, 1]]) },
    ...[...found].map(([name, scales]) => ({ entities: blockOf(m.blocks, name)?.entities ?? [], scales })),
  ];
}

const known = new WeakMap<readonly DxfEntity[], Seg[]>();
export function segmentsOf(entities: readonly DxfEntity[]): Seg[] {
  const had = known.get(entities);
  if (had) return had;
  const out: Seg[] = [];
  known.set(entities, out);
  const add = (a: Point, b: Point) => {
    const length = D(a, b);
    if (length > 0) out.push({ a, b, length });
  };
  for (const e of entities) {
    if (e.kind === "line") add(e.a, e.b);
    else if (e.kind === "polyline") {
      const n = e.points.length;
      for (let i = 0; i < (e.closed ? n : n - 1); i++) if (!e.bulges?.[i]) add(e.points[i], e.points[(i + 1) % n]);
    }
  }
  return out;
}

interface Arc {
  center: Point;
  radius: number;
  ends: [Point, Point];
  sweep: number;
}
export function arcsOf(entities: readonly DxfEntity[]): Arc[] {
  const out: Arc[] = [];
  for (const e of entities) {
    if (e.kind === "arc") {
      let sweep = e.endAngle - e.startAngle;
      while (sweep < 0) sweep += 2 * Math.PI;
      if (sweep < 0.6 || sweep > 1.8) continue;
      const at = (t: number): Point => [e.center[0] + e.radius * Math.cos(t), e.center[1] + e.radius * Math.sin(t)];
      out.push({ center: e.center, radius: e.radius, ends: [at(e.startAngle), at(e.endAngle)], sweep });
    } else if (e.kind === "polyline") {
      const n = e.points.length;
      if (e.bulges)
        for (let i = 0; i < (e.closed ? n : n - 1); i++) {
          const b = e.bulges[i];
          const sweep = 4 * Math.atan(Math.abs(b));
          if (!b || sweep < 0.6 || sweep > 1.8) continue;
          out.push(fromChord(e.points[i], e.points[(i + 1) % n], sweep, Math.sign(b)));
        }
      else if (n >= 4) {
        const flat = flattened(e.points, e.closed);
        out.push(...flat);
      }
    }
  }
  return out;
}
function fromChord(p: Point, q: Point, sweep: number, sign: number): Arc {
  const c = D(p, q),
    radius = c / (2 * Math.sin(sweep / 2)),
    h = radius * Math.cos(sweep / 2);
  const u: Point = [(q[0] - p[0]) / c, (q[1] - p[1]) / c];
  return {
    center: [(p[0] + q[0]) / 2 - sign * u[1] * h, (p[1] + q[1]) / 2 + sign * u[0] * h],
    radius,
    ends: [p, q],
    sweep,
  };
}
/** Curves drawn as short pieces: runs without a corner whose points lie on one circle. */
function flattened(points: readonly Point[], closed: boolean): Arc[] {
  const out: Arc[] = [];
  const n = points.length;
  const m = closed ? n : n - 1;
  if (m < 3) return out;
  const at = (i: number) => points[i % n];
  const turn = (i: number) => {
    const [p, q, r] = [at(i), at(i + 1), at(i + 2)];
    return Math.atan2(
      (q[0] - p[0]) * (r[1] - q[1]) - (q[1] - p[1]) * (r[0] - q[0]),
      (q[0] - p[0]) * (r[0] - q[0]) + (q[1] - p[1]) * (r[1] - q[1]),
    );
  };
  let from = 0;
  for (let i = 0; i < m; i++) {
    const t = i + 1 < m ? turn(i) : 0;
    if (Math.abs(t) > 0.01 && Math.abs(t) < 0.65 && (i === from || Math.sign(t) === Math.sign(turn(i - 1)))) continue;
    if (i - from >= 2) {
      const arc = circle(Array.from({ length: i - from + 2 }, (_, k) => at(from + k)));
      if (arc) out.push(arc);
    }
    from = i + 1;
  }
  return out;
}
function circle(p: readonly Point[]): Arc | null {
  const a = p[0],
    b = p[p.length >> 1],
    c = p[p.length - 1];
  const d = 2 * (a[0] * (b[1] - c[1]) + b[0] * (c[1] - a[1]) + c[0] * (a[1] - b[1]));
  if (!d) return null;
  const [A, B, C] = [a, b, c].map((q) => (q[0] - a[0]) ** 2 + (q[1] - a[1]) ** 2); // about a, so that far-away drawings lose no digits
  const center: Point = [
    a[0] + (A * (b[1] - c[1]) + B * (c[1] - a[1]) + C * (a[1] - b[1])) / d,
    a[1] + (A * (c[0] - b[0]) + B * (a[0] - c[0]) + C * (b[0] - a[0])) / d,
  ];
  const radius = D(center, a);
  const sweep = 2 * Math.asin(Math.min(1, D(a, c) / (2 * radius)));
  return sweep > 0.6 && sweep < 1.8 && p.every((q) => Math.abs(D(q, center) / radius - 1) < 0.04)
    ? { center, radius, ends: [a, c], sweep }
    : null;
}

const MOST_ARCS = 1000;
/** Door leaves: an arc and a line from its centre to one of its ends. */
export function leaves(m: Pick<DxfModel, "entities" | "blocks" | "bbox">): Swing[] {
  const out: Swing[] = [];
  const width = m.bbox ? Math.max(m.bbox.maxX - m.bbox.minX, m.bbox.maxY - m.bbox.minY) : 0;
  for (const { entities, scales } of containers(m)) {
    const largest = Math.max(...scales.keys());
    const drawn = arcsOf(entities).filter((a) => a.radius * largest > width / 10000);
    if (!drawn.length) continue;
    // The quarters of a circle are a marker, no doors.
    const circles = new Map<string, number>();
    const key = ({ center: [x, y], radius: r }: Arc) =>
      `${Math.round(x / (0.1 * r))} ${Math.round(y / (0.1 * r))} ${r.toPrecision(2)}`;
    for (const a of drawn) circles.set(key(a), (circles.get(key(a)) ?? 0) + 1);
    for (const e of entities)
      if (e.kind === "circle") {
        const k = key(e as unknown as Arc);
        if (circles.has(k)) circles.set(k, 2);
      }
    const arcs = drawn
      .filter((a) => circles.get(key(a)) === 1)
      .sort((a, b) => b.radius - a.radius)
      .slice(0, MOST_ARCS);
    const size = (length: number) => Math.round(Math.log(length) * 12);
    const sizes = new Set(arcs.flatMap(({ radius }) => [size(radius) - 1, size(radius), size(radius) + 1]));
    const ends: { p: Point; q: Point; length: number }[] = [];
    for (const { a, b, length } of segmentsOf(entities))
      if (sizes.has(size(length))) ends.push({ p: a, q: b, length }, { p: b, q: a, length });
    ends.sort((s, t) => s.p[0] - t.p[0]);
    for (const arc of arcs) {
      const near = 0.08 * arc.radius;
      let lo = 0,
        hi = ends.length;
      const min = arc.center[0] - near;
      while (lo < hi) {
        const mid = (lo + hi) >> 1;
        if (ends[mid].p[0] < min) lo = mid + 1;
        else hi = mid;
      }
      for (; lo < ends.length && ends[lo].p[0] <= arc.center[0] + near; lo++) {
        const { p, q, length } = ends[lo];
        if (
          Math.abs(length - arc.radius) < near &&
          D(p, arc.center) < near &&
          Math.min(D(q, arc.ends[0]), D(q, arc.ends[1])) < 1.5 * near
        ) {
          for (const [s, n] of scales) out.push({ radius: arc.radius * s, weight: n });
          break;
        }
      }
    }
  }
  return out;
}

/** Distances between parallel faces, by the length on which they face each other; only the longest lines are asked. */
export function faces(m: Pick<DxfModel, "entities" | "blocks">, most = 400): { gap: number; length: number }[] {
  const drawn = containers(m);
  const lengths: number[] = [];
  for (const { entities, scales } of drawn)
    for (const s of segmentsOf(entities)) for (const k of scales.keys()) lengths.push(s.length * k);
  const shortest = Float64Array.from(lengths).sort()[Math.max(0, lengths.length - 5 * most)];
  const asked: Seg[] = [];
  for (const { entities, scales } of drawn)
    for (const s of segmentsOf(entities))
      for (const k of scales.keys())
        if (s.length * k >= shortest)
          asked.push(k === 1 ? s : { a: [s.a[0] * k, s.a[1] * k], b: [s.b[0] * k, s.b[1] * k], length: s.length * k });
  asked.sort((x, y) => y.length - x.length);
  const groups = new Map<number, { off: number; lo: number; hi: number; rank: number }[]>();
  asked.forEach(({ a, b }, rank) => {
    let angle = Math.atan2(b[1] - a[1], b[0] - a[0]);
    if (angle < -1e-3) angle += Math.PI;
    if (angle > Math.PI - 1e-3) angle -= Math.PI;
    const k = Math.round(angle * 180);
    const c = Math.cos(k / 180),
      s = Math.sin(k / 180);
    const t0 = a[0] * c + a[1] * s,
      t1 = b[0] * c + b[1] * s;
    const off = ((a[1] + b[1]) * c - (a[0] + b[0]) * s) / 2;
    const g = groups.get(k) ?? [];
    g.push({ off, lo: Math.min(t0, t1), hi: Math.max(t0, t1), rank });
    groups.set(k, g);
  });
  const out: { gap: number; length: number }[] = [];
  for (const g of groups.values()) {
    g.sort((x, y) => x.off - y.off);
    g.forEach((s, i) => {
      if (s.rank >= most) return;
      let best = Infinity,
        len = 0;
      for (const step of [1, -1])
        for (let j = i + step; j >= 0 && j < g.length; j += step) {
          const o = g[j];
          const gap = Math.abs(o.off - s.off);
          if (gap >= best) break;
          const over = Math.min(s.hi, o.hi) - Math.max(s.lo, o.lo);
          if (gap < 1e-4 * (s.hi - s.lo) || over < 0.5 * Math.min(s.hi - s.lo, o.hi - o.lo) || over < 2 * gap) continue;
          best = gap;
          len = over;
          break;
        }
      if (best < Infinity) out.push({ gap: best, length: len });
    });
  }
  return out;
}
