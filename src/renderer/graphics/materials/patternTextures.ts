import { CanvasTexture, LinearSRGBColorSpace, RepeatWrapping, SRGBColorSpace } from "three";
import type { MaterialDef } from "../../../shared/scene/material";
import type { SceneSetup } from "../../../shared/scene/setup";
import { BUMP, mix, type Pixels, paintColor, paintRoughness, type Rgb } from "./patterns";
import { reliefOf } from "./relief";

export interface PatternTextures {
  map: CanvasTexture | null;
  roughnessMap: CanvasTexture | null;
  normalMap: CanvasTexture | null;
}

const NO_TEXTURES: PatternTextures = { map: null, roughnessMap: null, normalMap: null };

/** Painted once for each pattern and its colours, for as long as the page lives. Materials take clones. */
const painted = new Map<string, PatternTextures>();

type Look = Pick<MaterialDef, "pattern" | "baseColor" | "accentColor">;

const keyOf = ({ pattern, baseColor, accentColor = "" }: Look): string => `${pattern}|${baseColor}|${accentColor}`;

export function textures(def: Look): PatternTextures {
  if (def.pattern === "none") return NO_TEXTURES;
  const key = keyOf(def);
  let known = painted.get(key);
  if (!known) {
    known = paint(def);
    painted.set(key, known);
  }
  return known;
}

/** Paints what the next scene shows and the last one didn't, so that its build needn't. */
export function paintAhead(last: Dress, next: Dress): void {
  const known = new Set(surfacesOf(last).map(keyOf));
  for (const def of surfacesOf(next)) if (!def.textureSet && !known.has(keyOf(def))) textures(def);
}

type Dress = Pick<SceneSetup, "materials" | "spaceFloorOverrides">;

const surfacesOf = ({ materials, spaceFloorOverrides }: Dress): MaterialDef[] => [
  ...Object.values(materials),
  ...Object.values(spaceFloorOverrides),
];

function paint({ pattern, baseColor, accentColor }: Look): PatternTextures {
  const base = hexToRgb(baseColor);
  const accent = accentColor ? hexToRgb(accentColor) : mix([0, 0, 0], base, 0.65);
  const { color, roughness } = patternCanvases(pattern, base, accent);
  const map = repeating(color);
  map.colorSpace = SRGBColorSpace;
  map.anisotropy = 8;
  const strength = Object.hasOwn(BUMP, pattern) ? BUMP[pattern] : 0;
  const normalMap = strength > 0 ? repeating(normalFromColor(color, strength)) : null;
  if (normalMap) normalMap.colorSpace = LinearSRGBColorSpace;
  return { map, roughnessMap: roughness && repeating(roughness), normalMap };
}

function repeating(canvas: HTMLCanvasElement): CanvasTexture {
  const texture = new CanvasTexture(canvas);
  texture.wrapS = RepeatWrapping;
  texture.wrapT = RepeatWrapping;
  return texture;
}

export function patternCanvases(
  pattern: string,
  base: Rgb,
  accent: Rgb,
): { color: HTMLCanvasElement; roughness: HTMLCanvasElement | null } {
  const roughness = paintRoughness(pattern);
  return { color: makeCanvas(paintColor(pattern, base, accent)), roughness: roughness && makeCanvas(roughness) };
}

/** The normal map of a colour image whose dark parts lie deeper. */
export function normalFromColor(color: HTMLCanvasElement, strength: number): HTMLCanvasElement {
  const { data } = contextOf(color).getImageData(0, 0, color.width, color.height);
  return makeCanvas(reliefOf({ size: color.width, data }, strength));
}

function makeCanvas({ size, data }: Pixels): HTMLCanvasElement {
  const canvas = document.createElement("canvas");
  canvas.width = size;
  canvas.height = size;
  contextOf(canvas).putImageData(new ImageData(data, size, size), 0, 0);
  return canvas;
}

/** Kept in memory, not on the graphics card, since it is read again. */
const contextOf = (canvas: HTMLCanvasElement): CanvasRenderingContext2D =>
  canvas.getContext("2d", { willReadFrequently: true })!;

/** Six hex digits, with or without "#"; grey for anything else. */
export function hexToRgb(text: string): Rgb {
  const digits = /^#?([0-9a-f]{6})$/i.exec(text.trim())?.[1];
  if (!digits) return [200, 200, 200];
  const value = Number.parseInt(digits, 16);
  return [value >> 16, (value >> 8) & 255, value & 255];
}
