import type { AiImage, Project, RenderRecord } from "../../../shared/project/project";
import type { Camera } from "../../../shared/scene/camera";

/** A picture that the project keeps of one of its cameras. */
export type MadePicture = RenderRecord | AiImage;
type Pictures = Pick<Project, "renders" | "aiImages">;

export const MAX_COUNT = 24;

// In characters: the text of a whole project can't have more than 512 million.
const MAX_RENDERS = 300_000_000;
const MAX_TOGETHER = 400_000_000;

/** What a project can hold of these, the newest first. Renders make room before images that were paid for. */
export function fitPictures({ renders, aiImages }: Pictures): Pictures & { gone: MadePicture[] } {
  const images = fitting(aiImages, MAX_TOGETHER - textOf(renders.slice(0, 1)), worthOf);
  const left = Math.min(MAX_RENDERS, MAX_TOGETHER - textOf(images));
  const kept = { renders: fitting(renders, left, worthOfRender), aiImages: images };
  const isGone = (picture: MadePicture) => ![...kept.renders, ...images].includes(picture);
  return { ...kept, gone: [...renders.filter((render) => !isBase(render)), ...aiImages].filter(isGone) };
}

/** How many of so many new renders like this one a project can keep, older ones making room. */
export function roomForRenders(
  pictures: Pictures,
  count: number,
  like: Pick<RenderRecord, "samples" | "dataUrl">,
): number {
  const made = Array.from({ length: count }, () => ({ ...like }) as RenderRecord);
  const { renders } = fitPictures({ ...pictures, renders: [...made, ...pictures.renders] });
  return made.filter((render) => renders.includes(render)).length;
}

/** Nobody has asked for these as pictures: they come and go with the images that are made of them. */
const isBase = ({ samples, view }: RenderRecord): boolean => samples === 1 && view !== undefined;

const worthOfRender = (render: RenderRecord): number => (isBase(render) ? 0 : render.samples === 1 ? 1 : 2);

/** Rejected images go first, then those that a newer one of their camera has replaced. */
function worthOf({ excluded, cameraId }: AiImage, place: number, images: readonly AiImage[]): number {
  if (excluded) return 0;
  return images.slice(0, place).some((newer) => newer.cameraId === cameraId && !newer.excluded) ? 1 : 2;
}

/** Of those worth least the oldest goes first. The newest one has room, unless it is worth nothing. */
function fitting<Picture extends MadePicture>(
  pictures: readonly Picture[],
  room: number,
  worth: (picture: Picture, place: number, all: readonly Picture[]) => number,
): Picture[] {
  const rated = pictures.map((picture, place) => ({ picture, worth: worth(picture, place, pictures) }));
  const leaving = rated
    .filter(({ worth }, place) => place > 0 || worth === 0)
    .toReversed()
    .sort((a, b) => a.worth - b.worth);
  let kept = [...pictures];
  for (const { picture } of leaving) {
    if (kept.length <= MAX_COUNT && textOf(kept) <= room) break;
    kept = kept.filter((one) => one !== picture);
  }
  return kept;
}

/** Damaged files may hold records without their picture. */
const textOf = (pictures: readonly MadePicture[]): number =>
  pictures.reduce((sum, picture) => {
    const { annotatedDataUrl = "" } = picture as AiImage;
    return sum + (picture.dataUrl?.length ?? 0) + annotatedDataUrl.length;
  }, 0);

const WORDS = {
  renders: ["αφαιρέθηκε το παλιότερο render", "αφαιρέθηκαν τα παλιότερα renders"],
  images: ["αφαιρέθηκε η παλιότερη AI εικόνα", "αφαιρέθηκαν οι παλιότερες AI εικόνες"],
};

/** Tells which pictures had to go. */
export function madeRoomText(gone: readonly MadePicture[], cameras: readonly Camera[] = []): string {
  const told = (pictures: readonly MadePicture[], [one, several]: readonly string[]) => {
    const names = pictures.map(({ cameraId }) => `«${cameras.find(({ id }) => id === cameraId)?.name ?? cameraId}»`);
    return names.length > 0 && `${names.length > 1 ? several : one}: ${names.join(", ")}`;
  };
  const isImage = (picture: MadePicture) => "prompt" in picture;
  const lists = [
    told(
      gone.filter((picture) => !isImage(picture)),
      WORDS.renders,
    ),
    told(gone.filter(isImage), WORDS.images),
  ];
  const back = gone.length > 1 ? "επιστρέφουν" : "επιστρέφει";
  return `Για να υπάρχει χώρος, ${lists.filter(Boolean).join(" και ")}. Με αναίρεση ${back}.`;
}
