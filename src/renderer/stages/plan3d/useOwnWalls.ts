import { useEffect, useState } from "react";
import type { OwnWalls } from "../../../shared/plan3d/layerPlan";
import type { FolderItem } from "../../../shared/reading/study/records";
import { askOwnWalls } from "../../plan3d/readSheet";

type Known = ReadonlyMap<FolderItem["dxf"], OwnWalls | null>;

/** Of each chosen plan, what gives its walls as it is drawn. One that is still being looked at is missing. */
export function useOwnWalls(chosen: readonly FolderItem[]): Known {
  const [known, setKnown] = useState<Known>(new Map());
  const asked = chosen.map(({ sheet }) => sheet.id).join();
  // biome-ignore lint/correctness/useExhaustiveDependencies: a new title asks nothing new
  useEffect(() => {
    let isShown = true;
    async function ask(): Promise<void> {
      for (const item of chosen) {
        // Whatever it is that fails, making the plan tells it.
        const walls = await askOwnWalls(item).catch(() => null);
        if (!isShown) return;
        setKnown((old) => new Map(old).set(item.dxf, walls));
      }
    }
    ask();
    return () => {
      isShown = false;
    };
  }, [asked]);
  return known;
}
