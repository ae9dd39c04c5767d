/*
 * Describes the operation that lets the model set materials, light and cameras for a render. The
 * request becomes one text of labelled sections, after the picture if there is one, and the model
 * answers through a forced format, the scene patch. That patch is cleaned, matched with the
 * library and merged into the current setup, so the caller gets a whole SceneSetup.
 */
import type { ArtDirectRequest } from "../../shared/ai/images";
import { mergeScene } from "../../shared/scene/mergeScene";
import type { SceneSetup } from "../../shared/scene/setup";
import { imageBlock, textBlock } from "./messages";
import {
  cleanScenePatch,
  libraryPromptText,
  resolveEnvironmentPatch,
  resolveLibraryChoices,
  SCENE_PATCH_SCHEMA,
  type SceneLibrary,
} from "./scenePatch";
import type { ToolOperation } from "./toolOperation";

/**
 * The tool named here must keep the name in ART_DIRECT_TOOL. The request for only the fields that
 * are set relies on `clean`, which merges them into the current setup.
 */
const SYSTEM = `You are the art director of an architectural visualisation. You set the materials, light and cameras
of a scene for a physically based path tracer. You get a summary of the building model (metres, z up, a building in
Greece), the current setup and the user's brief. You answer through the tool "set_scene_setup", always.

MATERIALS. Give each slot a realistic sRGB colour, roughness, metalness and procedural pattern. Plastered walls:
roughness 0.8 to 0.95. Glass: transmission 0.9, roughness at most 0.05. Exterior finishes fit Greek architecture
unless the brief says otherwise.

LIGHT. Choose a local date and time with flattering light (late afternoon for exteriors). Sun intensity 2.5 to 5, sky
intensity 0.8 to 1.5, turbidity 2 to 6. Exposure 0.8 to 1.4, with tone mapping "ACES" or "AgX".

CAMERAS. Keep the ids of existing cameras; you may move them. Add at most 3 new ones. Exterior cameras stand at eye
height (1.6 to 1.8 m), 0.8 to 1.2 building diagonals away, and look at the facade at about 30° to 40°. Interior
cameras stand at 1.5 m inside the outline of the room, with a field of view of 60° to 75°.

LIBRARY. A list of scanned materials by category follows the brief when there is a library. A key with a star is on
this machine and applies at once; the others are downloaded first (about 3 MB each). Give every opaque slot (exterior
and interior walls, floor, ceiling, roof, ground, columns, slab edge, door leaf, the floors of rooms) the key that
fits best. Prefer keys with a star, and use at most 2 to 3 without one in all. Still give base colour and roughness as
a fallback, and pattern scale 1. Glass and metal frames keep procedural settings.

SKY. When one of the listed skies fits the brief's time of day or mood, set environment.hdri to its id: the sun then
follows the sky. Otherwise leave the environment out and tune sun and sky.

Names and notes are Greek. Return only the fields that you set: the application merges them into the setup.`;

const ART_DIRECT_TOOL = {
  name: "set_scene_setup",
  description: "Sets materials, lighting and cameras for a photorealistic render.",
  input_schema: SCENE_PATCH_SCHEMA,
};

/**
 * Both `content` and `clean` close over the same library, so the answer is matched against the
 * very list that the prompt offered.
 */
export const artDirect = (library: SceneLibrary): ToolOperation<ArtDirectRequest, SceneSetup> => ({
  tool: ART_DIRECT_TOOL,
  system: SYSTEM,
  model: "model",
  maxTokens: 6000,
  noCall: "Το Claude δεν επέστρεψε ρυθμίσεις σκηνής.",
  // The style may be empty: the brief then asks for a default look, so its section never stands
  // without words.
  content({ imageBase64, bimSummary, current, style }) {
    const parts = [
      `BIM SUMMARY:\n${bimSummary}`,
      `CURRENT SETUP (JSON):\n${JSON.stringify(current)}`,
      `STYLE BRIEF (user, Greek):\n${style || "(none — choose a tasteful contemporary Greek residential look)"}`,
      libraryPromptText(library),
    ];
    // An empty library text is filtered out, so that no blank section is left at the end of the
    // prompt.
    const question = textBlock(parts.filter(Boolean).join("\n\n"));
    return imageBase64 ? [imageBlock(imageBase64), question] : [question];
  },
  // The order matters: the patch is cleaned before its sky is looked up, and merged only after
  // that. The patch is passed on beside the merged scene because the merged scene alone no longer
  // tells which values this answer chose.
  clean(input, { current }) {
    const { skies, textureSets } = library;
    const patch = resolveEnvironmentPatch(cleanScenePatch(input), skies);
    return resolveLibraryChoices(mergeScene(current, patch), patch, textureSets);
  },
});
