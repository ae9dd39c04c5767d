/** A name that every system accepts for a file; "Α/Β" must not become a folder. */
export const safeFileName = (name: string): string => name.replace(/[\\/:*?"<>|\p{Cc}]/gu, "_") || "ergo";
