import type { DetailSettings, SceneSetup } from "../../../shared/scene/setup";

const DEFAULTS: Readonly<DetailSettings> = {
  level: "rich",
  shutters: "none",
  shutterColor: "#2d4a6b",
  baseboards: true,
  gutters: true,
  cornice: false,
  reveal: 0.12,
  glazingBars: false,
};

/** By style preset. */
const STYLES = new Map<string | undefined, Partial<DetailSettings>>([
  ["cycladic", { shutters: "hinged", shutterColor: "#1f5fa8", gutters: false, reveal: 0.18 }],
  ["neoclassical", { shutters: "hinged", shutterColor: "#4f6b3a", cornice: true, reveal: 0.1, glazingBars: true }],
  ["athens-apartment", { shutters: "rolling", reveal: 0.1 }],
  ["stone-mountain", { shutters: "hinged", shutterColor: "#5a4030", reveal: 0.2 }],
  ["minimal", { reveal: 0.06 }],
  ["industrial-loft", { reveal: 0.06 }],
]);

/** What the style shows, and over it what the user changed. */
export const detailSettings = ({ presetId, detail }: Pick<SceneSetup, "presetId" | "detail">): DetailSettings => ({
  ...DEFAULTS,
  ...STYLES.get(presetId),
  ...detail,
});
