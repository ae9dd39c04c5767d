import { useCallback, useMemo, useState } from "react";
import { unseenLayers } from "../../../shared/interpretation/hiddenLayers";
import type { Floor } from "../../../shared/project/project";

/** The layers that aren't shown beside their table: those that the drawing hides, until the user chooses otherwise. */
export function useHiddenLayers(floor: Floor | undefined) {
  const [chosen, choose] = useState<ReadonlyMap<string, boolean>>(new Map());
  const show = useCallback((layer: string, shown: boolean) => choose((old) => new Map(old).set(layer, shown)), []);
  const { dxf, interpretation } = floor ?? {};
  const hidden = useMemo(() => {
    if (!dxf || !interpretation) return new Set<string>();
    const roles = new Map(interpretation.layers.map(({ name, role }) => [name, role]));
    const layers = new Set(unseenLayers(dxf, roles));
    for (const [layer, shown] of chosen) {
      if (shown) layers.delete(layer);
      else layers.add(layer);
    }
    return layers;
  }, [dxf, interpretation, chosen]);
  return { hidden, show };
}
