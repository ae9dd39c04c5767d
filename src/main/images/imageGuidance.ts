/*
 * Turns an image request into the list of pictures for the model and one prompt that refers to
 * them by number. The pictures are chosen and cut to the limits first, then added in a fixed
 * order, and each sentence is written with the number that its picture got on being added. The
 * sentences can therefore be put in another order than the pictures. Missing pictures get the
 * number 0 and their sentences fall away. With edits present the task changes from rendering a
 * view to altering an accepted photograph.
 */
import {
  type ConsistencyRef,
  type ImageGenerateRequest,
  PLAN_VIEW,
  type PromptPin,
  type PromptReference,
} from "../../shared/ai/images";
import { requiredPins } from "../ai/promptBlocks";

/**
 * Each earlier image brings up to three close-ups, so three of them make 3 × (1 + 3) = 12 entries,
 * which is exactly MAX_REFERENCES. Raising either limit alone would let the rest computed for
 * references fall below zero, and slice would then count from the end.
 */
const MAX_EARLIER_IMAGES = 3;
const MAX_CLOSE_UPS = 3;
/** Of references and earlier images together. With three maps and one marker image a call has 16 at most. */
const MAX_REFERENCES = 12;

export interface InputImage {
  base64: string;
  mediaType: string;
}

interface Guide extends InputImage {
  /** What the image model is told of it, once its number is known. */
  text(n: number): string;
}

/** The images that the model gets, and the prompt that tells what each of them is. Their numbers start at 1. */
export function guide(request: ImageGenerateRequest): { images: InputImage[]; prompt: string } {
  const { baseImage, lineImage, depthImage, annotatedImage, edits = [] } = request;
  // Flattened before the references are cut, so that close-ups count as places too. Two earlier
  // images with three close-ups each take 8 and leave 4 for references.
  const earlier = (request.consistency ?? []).slice(0, MAX_EARLIER_IMAGES).flatMap(earlierImage);
  const references = (request.references ?? [])
    .filter(({ imageBase64 }) => imageBase64)
    .slice(0, MAX_REFERENCES - earlier.length)
    .map(reference);
  const { marked, unseen } = pinsOf(request.annotations ?? []);

  const images: InputImage[] = [];
  /** The image's number; 0 for one that isn't there. */
  const add = (base64?: string) => (base64 ? images.push({ base64, mediaType: "image/png" }) : 0);
  // push returns the new length, which is the number of the picture just added when counting from
  // 1. Each text is thus made at the moment its number is fixed.
  const addAll = (guides: Guide[]) => guides.map((image) => image.text(images.push(image)));

  // The order of these calls is the numbering. Moving one renumbers the pictures behind it, in the
  // list and in the prompt alike.
  const base = add(baseImage);
  const line = add(lineImage);
  const depth = add(depthImage);
  const referenceTexts = addAll(references);
  const earlierTexts = addAll(earlier);
  // Sent only if there is a pin in the frame or an edit to point at; pins outside the frame alone
  // don't need it.
  const marker = marked.length + edits.length > 0 ? add(annotatedImage) : 0;

  const paragraphs = [request.prompt, roomSentence(request), consistencyText(earlierTexts, request.matching ?? [])];
  // A 0, an empty text or undefined marks a sentence that doesn't apply, and the filter below
  // removes it before joining.
  const sentences = [
    base && taskText(request, base, marker),
    line && `Image ${line} is the line structure (edges) of the same view — respect it.`,
    depth && `Image ${depth} is the depth map (near = bright) — respect spatial depth.`,
    ...referenceTexts,
    ...(edits.length > 0 ? [] : [markedText(marked, marker), unseenText(unseen)]),
    request.negativePrompt && `Avoid: ${request.negativePrompt}.`,
  ];
  const prompt = [...paragraphs, sentences.filter(Boolean).join(" ")].filter(Boolean).join("\n\n");
  // Copies the two plain fields, since the guides in the list also carry their text function.
  return { images: images.map(({ base64, mediaType }) => ({ base64, mediaType })), prompt };
}

function roomSentence({ room, cameraType, isPlan }: ImageGenerateRequest): string {
  // The first match wins: a plan is told as a plan even if a room is given, and a room outranks
  // the camera type.
  if (isPlan) return `THIS IS ${PLAN_VIEW.toUpperCase()}. Add no roof, no ceilings and no taller walls.`;
  if (room) {
    return `THIS IS AN INTERIOR PHOTOGRAPH OF THE ${room.function.toUpperCase()} «${room.name}» — furnish and detail it only as a ${room.function}; it is NOT any other kind of room.`;
  }
  if (cameraType === "exterior") {
    return "THIS IS AN EXTERIOR PHOTOGRAPH of the building seen from outside — do not turn it into an interior.";
  }
  return cameraType === "aerial" ? "THIS IS A BIRD'S-EYE EXTERIOR VIEW." : "";
}

function consistencyText(texts: readonly string[], matching: readonly string[]): string {
  // The matching places are dropped as well when there is no earlier image that they could refer
  // to.
  if (texts.length === 0) return "";
  const places = matching.length > 0 ? ` MATCHING: ${matching.join(" ")}` : "";
  return `CONSISTENCY (highest priority): ${texts.join(" ")}${places}`;
}

function earlierImage({ imageBase64, sameCamera, cameraName, shared, crops = [] }: ConsistencyRef): Guide[] {
  const both = shared.join("; ");
  // A shared "south facade" makes it the building; a shared text with "room" or "wall" in it makes
  // it the room.
  const place = /room|wall/i.test(both) ? "room" : "building";
  const closeUps = crops.slice(0, MAX_CLOSE_UPS).map((crop) => ({
    base64: crop.imageBase64,
    mediaType: crop.mediaType ?? "image/png",
    text: (n: number) =>
      `Image ${n} is a CLOSE-UP of "${crop.label}" from that earlier image: reproduce this exact object/material (shape, colour, texture, finish) where it belongs in the new view.`,
  }));
  // A picture from the same camera is to be kept as a whole, position by position. One from
  // another camera only fixes what both views show, and its angle must not be taken over.
  const text = (n: number) =>
    sameCamera
      ? `Image ${n} is the EARLIER ATTEMPT of this same view: keep everything in it (materials, furniture and their positions, fixtures, lighting, background) and change only what the prompt explicitly corrects.`
      : `Image ${n} is an EARLIER FINAL IMAGE of this same ${place} from camera "${cameraName}" (shared with this view: ${both || "same building"}). Keep everything that both views show IDENTICAL — same materials, colours, furniture pieces, light fixtures, plants, landscaping, sky and time of day; items it places somewhere must stay there and must not appear a second time elsewhere. Do not copy its camera angle.`;
  return [{ base64: imageBase64, mediaType: "image/png", text }, ...closeUps];
}

function reference({ label, target, description = "", imageBase64 = "", mediaType }: PromptReference): Guide {
  const text = (n: number) => {
    // The start of the label picks the wording, in any case of letters; `target` is used only by
    // the general sentence at the end. Descriptions are cut to 220, 120 or 160 characters,
    // depending on the kind.
    if (/^satellite view/i.test(label)) {
      return `Image ${n} is a SATELLITE VIEW of the real plot, rotated so that its top is this view's direction; the orange outline is this building's footprint. Whatever lies beyond the footprint there (roads, neighbouring buildings and roofs, trees, open land, sea) is the REAL surroundings: show it in the background / through the windows on the correct side and at the correct distance — never a different landscape. ${description.slice(0, 220)} Do not reproduce the aerial viewpoint itself.`;
    }
    if (/^site photo/i.test(label)) {
      const more = description ? ` (${description.slice(0, 120)})` : "";
      // "Site photo — north street" is told as "north street".
      return `Image ${n} is a REAL PHOTOGRAPH of the surroundings: ${label.replace(/^site photo — /i, "")}${more}. Reproduce its actual neighbours, street, vegetation, materials and atmosphere there; do not copy its camera angle.`;
    }
    const more = description ? `; ${description.slice(0, 160)}` : "";
    return `Image ${n} is a REFERENCE photo: "${label}" (applies to: ${target || "the whole image"}${more}) — reproduce its material/object faithfully (colour, texture, finish, shape) on that element; do not copy its camera or background.`;
  };
  // Defaults to JPEG, unlike close-ups, which default to PNG.
  return { base64: imageBase64, mediaType: mediaType || "image/jpeg", text };
}

function taskText({ edits = [], refine, isPlan }: ImageGenerateRequest, base: number, marker: number): string {
  if (edits.length > 0) {
    // `u` and `v` are already percentages of the picture, so they are rounded and not multiplied.
    // Without `u` the edit has no place, whatever `v` says.
    const changes = edits.map(({ n, text, u, v = 0 }) => {
      const where =
        u === undefined ? "(general change)" : `(at ${Math.round(u)} % from left, ${Math.round(v)} % from top)`;
      return `${n} = «${text}» ${where}`;
    });
    const marked = marker
      ? ` Image ${marker} is the same photograph with numbered cyan markers at the places of these comments — change exactly there. Do NOT draw the markers or numbers.`
      : "";
    return `Image ${base} is the previously ACCEPTED final photograph of this view. Apply ONLY these changes and keep absolutely everything else identical (camera, geometry, every other object, materials, colours, lighting): ${changes.join("; ")}.${marked}`;
  }
  // A plan view leaves "roof" out of what must be kept, in line with the sentence that forbids
  // adding one.
  return refine
    ? `Image ${base} is an already photorealistic image: keep EVERYTHING — composition, camera, geometry, objects, colours and lighting — and only refine it: sharper material detail (texture grain, joints, reflections), more natural light falloff and shadows, cleaner edges, no artifacts. Do not add, remove or move anything.`
    : `Image ${base} is a 3D render of the building: keep its camera, geometry, walls, openings, ${isPlan ? "" : "roof "}and proportions exactly; replace materials, lighting and context with photorealistic ones.`;
}

/** The notes that this view must show, and those of them that lie outside its frame. */
function pinsOf(pins: readonly PromptPin[]): { marked: PromptPin[]; unseen: PromptPin[] } {
  const required = requiredPins(pins);
  // `visible` decides only where `inFrame` isn't set; an `inFrame` of false holds even for a
  // visible pin.
  const isInFrame = ({ inFrame, visible }: PromptPin) => inFrame ?? visible;
  return { marked: required.filter(isInFrame), unseen: required.filter((pin) => !isInFrame(pin)) };
}

const kindOf = ({ kindText }: PromptPin): string => (kindText ? ` (${kindText})` : "");

function markedText(pins: readonly PromptPin[], marker: number): string {
  if (pins.length === 0) return "";
  const items = pins.map((pin) => {
    const { n, text, source, placement, u = 0, v = 0 } = pin;
    const isFurniture = source === "sheet";
    // With a marker image the pin's number leads to its place, so the placement is an extra.
    // Without one the number would point at nothing and is left out, and the place must be in
    // words: the placement, or else percentages such as "13 % from left, 50 % from top" for 12.6
    // and 50.
    if (marker) {
      const same = isFurniture ? " [established furniture from the earlier image of this room — the same object]" : "";
      return `${n} = ${text}${kindOf(pin)}${same}${placement ? `: ${placement}` : ""}`;
    }
    const same = isFurniture ? " [established furniture — the same object as in the earlier image]" : "";
    const place = placement || `${u.toFixed(0)} % from left, ${v.toFixed(0)} % from top`;
    return `${text}${kindOf(pin)}${same} — ${place}`;
  });
  return marker
    ? `Image ${marker} is the SAME render with numbered orange markers: they show exactly where each requested item must be placed — ${items.join("; ")}. Put each item precisely at its marker position and nowhere else. Do NOT draw the markers, numbers or any orange circles in the output.`
    : `REQUIRED ITEMS at these positions: ${items.join("; ")}.`;
}

function unseenText(pins: readonly PromptPin[]): string {
  if (pins.length === 0) return "";
  const items = pins.map(
    (pin) => `${pin.text}${kindOf(pin)} — ${pin.status === "behind" ? "behind the camera" : "outside the frame"}`,
  );
  return `NOT IN THIS FRAME (do not draw them anywhere in this image): ${items.join("; ")}.`;
}
