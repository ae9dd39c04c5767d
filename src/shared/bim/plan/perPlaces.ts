import type { DxfModel } from "../../dxf/model";

/** What was found, and the coordinates that it rests on. */
export interface Found<Value> {
  places: Float64Array;
  value: Value;
}

/** Enough for the floors that share a drawing, and for one step back. */
const KEPT = 4;

/**
 * Remembers what was found in a drawing as long as that lives. It is found anew only where the coordinates that it rests
 * on have changed, whatever else was corrected. Plain data can be handed over from a worker.
 */
export class PerPlaces<Value> {
  private readonly known = new WeakMap<DxfModel, readonly Found<Value>[]>();

  find(dxf: DxfModel, numbers: readonly number[], find: () => Value): Value {
    const known = this.of(dxf).find(({ places }) => areSame(places, numbers));
    const found = known ?? { places: Float64Array.from(numbers), value: find() };
    this.learn(dxf, [found]);
    return found.value;
  }

  /** The latest first. */
  of(dxf: DxfModel): readonly Found<Value>[] {
    return this.known.get(dxf) ?? [];
  }

  learn(dxf: DxfModel, found: readonly Found<Value>[]): void {
    const others = this.of(dxf).filter(({ places }) => !found.some((one) => areSame(one.places, places)));
    this.known.set(dxf, [...found, ...others].slice(0, KEPT));
  }
}

const areSame = (places: Float64Array, numbers: ArrayLike<number>): boolean =>
  places.length === numbers.length && places.every((value, i) => value === numbers[i]);
