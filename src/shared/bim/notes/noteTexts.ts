import type { Annotation } from "../annotation";
import type { BimModel } from "../model";
import { isAnnotationKind, KIND_EN } from "./kinds";

/** "bed 2 × 1.6 m, 0.55 m high" */
export function kindText({ kind, placeholder, size }: Annotation): string {
  const word = isAnnotationKind(kind) ? KIND_EN[kind] : kind;
  return placeholder ? `${word} ${size.w} × ${size.d} m, ${size.h} m high` : word;
}

/** The notes as the image prompts carry them. `volumes`: the scene draws every object as a plain volume. */
export function annotationsSummary(notes: readonly Annotation[], bim: BimModel, volumes = false): string {
  if (notes.length === 0) return "";
  const lines = notes.map(
    (note, i) => `#${i + 1} ${place(note, bim)}: «${note.text}» (${kindPart(note, volumes)})${establishedPart(note)}`,
  );
  return ["USER NOTES PINNED ON THE MODEL (mandatory):", ...lines].join("\n");
}

function place({ storey, room, position: [x, y], z }: Annotation, bim: BimModel): string {
  const where = bim.storeys[storey]?.name ?? `storey ${storey}`;
  return `[${where}${room ? `, ${room}` : ""}] at (${x.toFixed(2)}, ${y.toFixed(2)}) z=${z} m`;
}

function kindPart({ kind, placeholder, size, look }: Annotation, volumes: boolean): string {
  const word = kind === "generic" ? "an object of no listed kind: it is exactly what the words say" : kind;
  if (!placeholder) return word;
  const drawnAsVolume = look ? look === "volume" : volumes;
  return (
    `${word}, placeholder ${size.w}×${size.d}×${size.h} m` +
    (drawnAsVolume ? ", drawn as a plain volume: describe the real object, never a box" : "")
  );
}

function establishedPart({ established }: Annotation): string {
  if (!established) return "";
  const { imageId, name, material } = established;
  return ` — established by image ${imageId}: ${name}${material ? `, ${material}` : ""}`;
}
