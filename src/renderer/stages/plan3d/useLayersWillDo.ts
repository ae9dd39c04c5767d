import { useEffect, useState } from "react";
import type { FolderItem } from "../../../shared/reading/study/records";
import { askLayers } from "../../plan3d/readSheet";

/** Of each chosen plan, whether its layers give its walls. One that is still being looked at is missing. */
export function useLayersWillDo(chosen: readonly FolderItem[]): ReadonlyMap<FolderItem["dxf"], boolean> {
  const [known, setKnown] = useState<ReadonlyMap<FolderItem["dxf"], boolean>>(new Map());
  const asked = chosen.map(({ sheet }) => sheet.id).join();
  // biome-ignore lint/correctness/useExhaustiveDependencies: a new title asks nothing new
  useEffect(() => {
    let isShown = true;
    async function ask(): Promise<void> {
      for (const item of chosen) {
        const willDo = await askLayers(item);
        if (!isShown) return;
        setKnown((old) => new Map(old).set(item.dxf, willDo));
      }
    }
    ask();
    return () => {
      isShown = false;
    };
  }, [asked]);
  return known;
}
