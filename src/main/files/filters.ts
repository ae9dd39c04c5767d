/*
 * Lets a file dialog show every file, whatever its ending.
 */
import type { Filter } from "../shell/shell";

export const ALL_FILES: Filter = { name: "Όλα τα αρχεία", extensions: ["*"] };
