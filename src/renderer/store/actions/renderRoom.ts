import type { RenderRecord } from "../../../shared/project/project";
import type { Camera } from "../../../shared/scene/camera";

/** Of all renders together, in characters: the text of a whole project can't have more than 512 million. */
const MAX_TEXT = 300_000_000;

/** How many of these renders a project can hold, the newest first. The first one always has room. */
export function roomForRenders(renders: readonly RenderRecord[]): number {
  let characters = 0;
  const full = renders.findIndex(({ dataUrl }) => {
    characters += dataUrl.length;
    return characters > MAX_TEXT;
  });
  return full < 0 ? renders.length : Math.max(1, full);
}

/** Tells which renders had to go. */
export function madeRoomText(gone: readonly RenderRecord[], cameras: readonly Camera[] = []): string {
  const names = gone.map(({ cameraId }) => `«${cameras.find(({ id }) => id === cameraId)?.name ?? cameraId}»`);
  return gone.length === 1
    ? `Για να χωρέσει το νέο, αφαιρέθηκε το παλιότερο render: ${names[0]}. Με αναίρεση επιστρέφει.`
    : `Για να χωρέσουν τα νέα, αφαιρέθηκαν τα παλιότερα renders: ${names.join(", ")}. Με αναίρεση επιστρέφουν.`;
}
