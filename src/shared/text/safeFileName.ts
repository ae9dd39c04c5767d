/** A name that every system accepts for a file; "Α/Β" must not become a folder. */
export const safeFileName = (name: string): string => name.replace(/[\\/:*?"<>|\p{Cc}]/gu, "_") || "ergo";

/** The same for the files of a 3D plan: as short as it can be, since project and floor stand in it together. */
export const safeName = (text: string): string => text.replace(/[\\/:*?"<>|\p{Cc}]+/gu, "_").trim() || "tirva";
