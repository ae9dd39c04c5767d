import { segAngle } from "../../geometry/segment";
import { dist, dot, perp } from "../../geometry/vector";
import type { PlanSegment } from "../plan/types";

/** Rows of at least five lines, equally long and equally far apart as treads are: stairs drawn on the wall layer. */
export function splitTreads(lines: readonly PlanSegment[]): { others: PlanSegment[]; treads: PlanSegment[] } {
  const rows = new Map<string, { line: PlanSegment; offset: number }[]>();
  for (const line of lines) {
    const length = dist(line.a, line.b);
    if (length < 0.6 || length > 3.5) continue;
    const angle = segAngle(line);
    const u: [number, number] = [Math.cos(angle), Math.sin(angle)];
    const start = Math.min(dot(line.a, u), dot(line.b, u));
    const key = `${Math.round((angle * 180) / Math.PI) % 180} ${Math.round(length / 0.1)} ${Math.round(start / 0.1)}`;
    const row = rows.get(key) ?? [];
    row.push({ line, offset: dot(line.a, perp(u)) });
    rows.set(key, row);
  }
  const treads = new Set<PlanSegment>();
  for (const row of rows.values()) {
    if (row.length < 5) continue;
    row.sort((p, q) => p.offset - q.offset);
    const apart = row.filter((one, i) => i === 0 || one.offset - row[i - 1].offset > 0.01);
    let run = [apart[0]];
    const close = () => {
      if (run.length >= 5) for (const { line } of run) treads.add(line);
    };
    for (let i = 1; i < apart.length; i++) {
      const step = apart[i].offset - apart[i - 1].offset;
      const before = run.length > 1 ? run[run.length - 1].offset - run[run.length - 2].offset : step;
      if (step < 0.17 || step > 0.4 || Math.abs(step - before) > 0.02) {
        close();
        run = [apart[i - 1]];
        if (step < 0.17 || step > 0.4) run = [];
      }
      run.push(apart[i]);
    }
    close();
  }
  return { others: lines.filter((line) => !treads.has(line)), treads: [...treads] };
}
