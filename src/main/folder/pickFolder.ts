import { KIND_OF } from "../../shared/channels/folder";
import { ALL_FILES } from "../files/filters";
import type { Shell } from "../shell/shell";

/** [] when cancelled. */
export const pickFolder = (shell: Shell, mode: "files" | "folder"): Promise<string[]> =>
  mode === "files"
    ? shell.choosePaths({
        title: "Αρχεία του έργου (σχέδια, μοντέλα, PDF, φωτογραφίες)",
        what: "files",
        filters: [{ name: "Αρχεία έργου", extensions: [...KIND_OF.keys()] }, ALL_FILES],
      })
    : shell.choosePaths({ title: "Φάκελος έργου", what: "folder" });
