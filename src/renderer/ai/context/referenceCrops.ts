/*
 * Gives each consistency reference close-ups of the objects and facades that the new view shares
 * with it. The crops are first chosen from project data as labels with a cutting function, then
 * the picture is decoded once and all of them are cut from it. Notes come before facades, and the
 * middle of the building is used only when neither yields anything. References keep their order,
 * on which their numbers in the texts depend.
 */
import type { ConsistencyRef, PromptPin } from "../../../shared/ai/images";
import type { AiImage, Project } from "../../../shared/project/project";
import { COMPASS_EN } from "../../../shared/scene/compass";
import { facadeRegion } from "../../../shared/scene/frameRegions";
import { base64Of } from "../../lib/dataUrl";
import { decodeImage } from "../../lib/decodeImage";
import { store } from "../../store/store";
import { cropBand, cropImage } from "../pictures/crops";
import { aspectOf, isPlaced } from "./matchingLines";
import { asSeenBy, effectiveCameraOf, northOf, viewGeometryOf } from "./viewInfo";

/**
 * A crop that is chosen but not yet cut, so an image with nothing to show needn't be decoded.
 */
interface Crop {
  label: string;
  cut(picture: HTMLImageElement): string;
}

/**
 * Counts for views from outside: three notes and two facades would make five, so the second facade
 * is dropped.
 */
const MOST_CROPS = 4;

/** The references with close-ups of what the new view shares with them. `pins` are the notes as it sees them. */
export async function withCrops(
  references: readonly ConsistencyRef[],
  pins: readonly PromptPin[] | undefined,
  cameraId?: string,
  project = store().project,
): Promise<ConsistencyRef[]> {
  // A mandatory note is wanted even where the new view doesn't see it.
  const wanted = new Set((pins ?? []).filter((pin) => pin.mandatory || pin.visible).map(({ text }) => text));
  const cropped: ConsistencyRef[] = [];
  // One after the other, so only one picture is decoded at a time.
  for (const reference of references) {
    const image = project.aiImages.find(({ id }) => id === reference.imageId);
    const crops = image ? cropsOf(reference, image, wanted, cameraId, project) : [];
    // Any crops that the reference already had are replaced, with an empty list if there is
    // nothing to cut.
    cropped.push({ ...reference, crops: image && crops.length > 0 ? await cutAll(image, crops) : [] });
  }
  return cropped;
}

/** Decoding takes far longer than cutting: once for all of them. A picture that can't be read gives none. */
async function cutAll({ dataUrl }: AiImage, crops: readonly Crop[]): Promise<NonNullable<ConsistencyRef["crops"]>> {
  const picture = await decodeImage(dataUrl).catch(() => null);
  if (!picture) return [];
  return crops.map(({ label, cut }) => ({ label, imageBase64: base64Of(cut(picture)), mediaType: "image/jpeg" }));
}

function cropsOf(
  reference: ConsistencyRef,
  image: AiImage,
  wanted: ReadonlySet<string>,
  cameraId: string | undefined,
  project: Project,
): Crop[] {
  // An earlier attempt from the same view shows its notes whether or not they are wanted now.
  const notes = noteCrops(image, project, (text) => !!reference.sameCamera || wanted.has(text));
  // Facades are looked for only when another camera is given; otherwise the notes are all there
  // is.
  const view = cameraId !== undefined && !reference.sameCamera ? viewGeometryOf(cameraId, project) : null;
  if (!view || view.cameraType === "interior") return notes;
  const phrases = reference.shared.filter((phrase) => phrase.includes("facade"));
  const all = [...notes, ...facadeCrops(image, project, phrases, view.facades)];
  // A single note is enough to leave the middle crop out.
  return all.length === 0 && phrases.length > 0 ? [middleCrop(phrases)] : all.slice(0, MOST_CROPS);
}

/**
 * Takes the first three that fit, in the order of the pins. `u` and `v` become the centre that the
 * close-up is asked for.
 */
function noteCrops(image: AiImage, { annotations }: Project, isWanted: (text: string) => boolean): Crop[] {
  return (image.pins ?? [])
    .filter(isPlaced)
    .filter(({ visible, inFrame, text }) => (visible || inFrame) && isWanted(text))
    .slice(0, 3)
    .map(({ text, u, v }) => {
      const look = annotations.find((note) => note.text === text)?.established;
      return {
        label: `«${text}»${look ? ` — ${look.name}` : ""} (this exact object must reappear identically)`,
        cut: (picture) => cropImage(picture, u, v, 0.32),
      };
    });
}

/** Percent of the width: a narrower facade shows nothing that could be copied. */
const NARROWEST = 8;

function facadeCrops(
  image: AiImage,
  project: Project,
  phrases: readonly string[],
  facades: readonly { facade: "N" | "E" | "S" | "W" }[],
): Crop[] {
  // The camera as it stood for this image; after a move, today's position would cut the wrong
  // part.
  const camera = effectiveCameraOf(image.cameraId, asSeenBy(image, project))?.cam;
  const { bim } = project;
  if (!camera || !bim) return [];
  // The phrase has to match word for word, such as "north facade", so both sides must build it
  // from the same compass names.
  return facades
    .filter(({ facade }) => phrases.includes(`${COMPASS_EN[facade]} facade`))
    .slice(0, 2)
    .flatMap(({ facade }) => {
      const region = facadeRegion(camera, bim, facade, northOf(project), aspectOf(image));
      if (!region || region.u1 - region.u0 < NARROWEST) return [];
      // Adds 3 % on each side but stays in the picture: 1 to 40 becomes 0 to 43. The width was
      // tested before, so a facade from 40 to 47 is dropped in spite of its margins.
      const [from, to] = [Math.max(0, region.u0 - 3), Math.min(100, region.u1 + 3)];
      return [
        {
          label: `the ${COMPASS_EN[facade]} facade as already rendered — same plaster/stone, same window frames, same roof edge, same shutters/railings; it appears in the new view too (see MATCHING)`,
          cut: (picture: HTMLImageElement) => cropBand(picture, from, to),
        },
      ];
    });
}

/**
 * Used when facades are shared but none can be located well enough; it is centred at 50 % / 50 %.
 */
const middleCrop = (phrases: readonly string[]): Crop => ({
  label: `the building's facade as already rendered (${phrases.join(", ")}) — same plaster/stone, same window frames, same roof`,
  cut: (picture) => cropImage(picture, 50, 50, 0.55),
});
