import { useMemo, useState } from "react";
import type { BimModel } from "../../../shared/bim/model";
import { dist } from "../../../shared/geometry/vector";
import { bodyOf, type ElementBody } from "../../building/elements";
import { activateFloorOf } from "../../building/floorOfStorey";
import { useStore } from "../../store/store";

export interface Selection {
  /** The selected element, where it stands now. */
  body: ElementBody | null;
  /** By its id; null selects nothing. */
  select(id: string | null): void;
}

/** One element of the model, seen in 3D, on the plan and in the lists. */
export function useSelection(bim: BimModel | null): Selection {
  const [chosen, choose] = useState<ElementBody | null>(null);
  return useMemo(() => {
    const now = bim && chosen && bodyOf(bim, chosen.id);
    return {
      body: now && isSame(now, chosen) ? now : null,
      select(id) {
        const { bim: latest } = useStore.getState().project;
        const body = latest && id !== null ? bodyOf(latest, id) : null;
        choose(body);
        if (body) activateFloorOf(body.storey);
      },
    };
  }, [bim, chosen]);
}

/** Elements are counted through anew in every build, so that an id may go over to another one. */
const isSame = (a: ElementBody, b: ElementBody): boolean =>
  a.storey === b.storey && dist(a.outline[0], b.outline[0]) < 0.1;
