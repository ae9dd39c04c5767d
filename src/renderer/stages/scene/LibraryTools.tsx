/*
 * Shows where the texture sets come from, and lets the user open the library or pick a folder. The
 * count is read from the shared library lists, which are refreshed on mount and after a folder is
 * picked. The folder's path is local state, asked for again when the count changes.
 */
import { useEffect, useState } from "react";
import { Button } from "../../components/Button";
import { refreshTextureSets, useLibraryLists } from "../../graphics/libraryLists";
import { LibraryBanner } from "../../library/LibraryBanner";
import { attempt } from "../../store/attempt";
import styles from "./MaterialsTab.module.css";

/** Where photographed materials come from: the library, and a folder of the user's own. */
export function LibraryTools({ onOpen }: { onOpen(): void }) {
  // Lists that haven't arrived count as 0, like empty ones.
  const count = useLibraryLists(({ sets }) => sets?.length ?? 0);
  const [folder, setFolder] = useState("");
  useEffect(() => void refreshTextureSets(), []);
  // The first material that is fetched gives the user a folder, too.
  // biome-ignore lint/correctness/useExhaustiveDependencies: a new set is the reason
  useEffect(() => void window.tirva.textures.getFolder().then(setFolder, () => {}), [count]);
  const pick = () =>
    attempt("Φάκελος υφών", async () => {
      const chosen = await window.tirva.textures.pickFolder();
      if (!chosen) return;
      // Set here because the effect above asks again only when the count changes: going from a
      // folder with 5 sets to another with 5 would leave the old path on show.
      setFolder(chosen);
      await refreshTextureSets();
    });
  return (
    <>
      <LibraryBanner />
      <div className={styles.tools}>
        <Button
          title="~2.000 δωρεάν υλικά PBR (ambientCG, Poly Haven — CC0): αναζήτηση, λήψη με ένα κλικ, εφαρμογή με το πραγματικό μέγεθος"
          onClick={onOpen}
        >
          📚 Βιβλιοθήκη υλικών
        </Button>
        <Button
          title="Φάκελος με υποφακέλους υλικών (color/normal/roughness/ao/displacement εικόνες) — εκεί αποθηκεύει και η βιβλιοθήκη"
          onClick={pick}
        >
          📁 Φάκελος υφών…
        </Button>
      </div>
      <p className={styles.source} title={folder}>
        Υφές PBR: {sourceText(count, folder)}
      </p>
    </>
  );
}

/**
 * With 12 sets and no folder the text names the library as their source; with 0 and no folder it
 * speaks of procedural textures.
 */
function sourceText(count: number, folder: string): string {
  if (count > 0) return `${count} σετ από ${folder ? `«${folder}»` : "τη βιβλιοθήκη"}`;
  return folder ? `κανένα σετ στον φάκελο «${folder}»` : "διαδικαστικές (χωρίς φάκελο υφών)";
}
