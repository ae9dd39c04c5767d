/*
 * Places each name on the floor grid, looks up the region under it and gathers by region the uses
 * its names tell. The returned test compares two regions by these sets, read once from the labels,
 * which the next parted floor may overwrite.
 */
import { isLift, LARGEST_LIFT, type RoomFunction, roomFunctionOf } from "../roomFunctions";
import type { FloorRaster, NamedPlace } from "./floorRaster";
import type { Regions } from "./regions";

type Use = "sleeping" | "washing" | "living" | "storing" | "parking" | "outdoors";

/** What may lie in one space with each other. */
const USES: Partial<Record<RoomFunction, Use>> = {
  bedroom: "sleeping",
  "master-bedroom": "sleeping",
  "kids-bedroom": "sleeping",
  "guest-bedroom": "sleeping",
  bathroom: "washing",
  wc: "washing",
  living: "living",
  kitchen: "living",
  "living-kitchen": "living",
  dining: "living",
  hall: "living",
  corridor: "living",
  storage: "storing",
  closet: "storing",
  laundry: "storing",
  garage: "parking",
  utility: "storing",
  veranda: "outdoors",
};

/** Tells regions that are rooms of their own whatever parts them: nobody sleeps in the kitchen, and a lift goes away. */
export function otherUseTest(
  { frame, toGrid }: Pick<FloorRaster, "frame" | "toGrid">,
  { labels, sizes }: Pick<Regions, "labels" | "sizes">,
  names: readonly NamedPlace[],
): (region: number, other: number) => boolean {
  const uses = new Map<number, Set<Use>>();
  const lifts = new Set<number>();
  for (const { name, position } of names) {
    const [x, y] = toGrid(position);
    // Rounds to the nearest cell: 1.23 from the frame's origin with cells of 0.05 gives 24.6, so
    // column 25.
    const [column, row] = [Math.round((x - frame.x0) / frame.cell), Math.round((y - frame.y0) / frame.cell)];
    if (column < 0 || row < 0 || column >= frame.width || row >= frame.height) continue;
    const region = labels[row * frame.width + column];
    const use = USES[roomFunctionOf(name)];
    // Several names in one region add up, so an open space can be both sleeping and living. A name
    // counts as a lift only without a use, and only in a region small enough.
    if (use) uses.set(region, (uses.get(region) ?? new Set()).add(use));
    else if (isLift(name) && sizes[region] * frame.cell ** 2 < LARGEST_LIFT) lifts.add(region);
  }
  return (region, other) => {
    if (lifts.has(region) || lifts.has(other)) return true;
    const [own, others] = [uses.get(region), uses.get(other)];
    // One common use is enough to belong together: sleeping and living beside living gives false,
    // sleeping beside living gives true. A region without a known use gives false, too.
    return Boolean(own && others && ![...own].some((use) => others.has(use)));
  };
}
