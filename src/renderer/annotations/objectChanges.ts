import type { Annotation } from "../../shared/bim/annotation";
import { defaultSizeOf } from "../../shared/bim/notes/kinds";
import { OBJECT_TEXT } from "./kinds";

/** Looks that any kind can have; a model of the library belongs to the kind it was chosen for. */
const COMMON_LOOKS: readonly (string | undefined)[] = [undefined, "volume", "plain"];

/** What an object becomes with another kind: its usual size, and its name unless the user has written another. */
export function turnedInto(kind: string, { kind: old, text, look }: Annotation): Partial<Annotation> {
  if (kind === "note") return { kind, placeholder: false };
  const { w, d, h, z } = defaultSizeOf(kind);
  const isUnnamed = text.trim() === "" || text.trim() === OBJECT_TEXT(old).trim();
  return {
    kind,
    placeholder: true,
    size: { w, d, h },
    z,
    look: COMMON_LOOKS.includes(look) ? look : undefined,
    ...(isUnnamed && { text: OBJECT_TEXT(kind) }),
  };
}

/** Degrees from 0 up to 360. */
export const wholeTurn = (degrees: number): number => ((degrees % 360) + 360) % 360;
