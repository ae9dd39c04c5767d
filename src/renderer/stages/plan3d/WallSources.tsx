/*
 * Asks for the chosen plans, one after another, whether their layers will do for the walls, and
 * adds each answer to one line of text as it comes.
 */
import { useEffect, useState } from "react";
import type { FolderItem } from "../../../shared/reading/study/records";
import { askLayers, WEAK_LAYERS } from "../../plan3d/readSheet";

/** Names for each plan what its walls will be built from. */
export function WallSources({ chosen }: { chosen: readonly FolderItem[] }) {
  const [good, setGood] = useState<ReadonlyMap<FolderItem["dxf"], boolean>>(new Map());
  // The joined ids stand for the choice: the questions are asked again when a plan is added,
  // removed or moved, but not on each render.
  const asked = chosen.map(({ sheet }) => sheet.id).join();
  // biome-ignore lint/correctness/useExhaustiveDependencies: a new title asks nothing new
  useEffect(() => {
    let isShown = true;
    async function ask(): Promise<void> {
      for (const item of chosen) {
        const willDo = await askLayers(item);
        // An answer that comes after unmounting or a new choice is dropped, and the rest aren't
        // asked.
        if (!isShown) return;
        setGood((old) => new Map(old).set(item.dxf, willDo));
      }
    }
    ask();
    return () => {
      isShown = false;
    };
  }, [asked]);
  const lines = chosen.flatMap(({ dxf, sheet }) => {
    const willDo = good.get(dxf);
    // No answer yet is not the same as false, so such a plan is left out.
    if (willDo === undefined) return [];
    return `«${sheet.title}»: ${willDo ? "τοίχοι από τα layers του σχεδίου" : WEAK_LAYERS}`;
  });
  return <p>{lines.join(" · ")}</p>;
}
