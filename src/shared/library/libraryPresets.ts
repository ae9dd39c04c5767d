/*
 * Offers three ready sets of download options and estimates the disk space that each needs. The
 * estimate multiplies numbers of items by average sizes, with assumed catalogue totals where the
 * caller gives none. `sizeLabel` then turns the bytes into a range for display. A preset leaves
 * out the folder and the number of parallel jobs, which `FetchOptions` also asks for.
 */
import type { FetchOptions } from "./downloadSelection";

export interface LibraryPreset {
  id: "basic" | "full-1k" | "full-2k";
  title: string;
  description: string;
  options: Pick<FetchOptions, "res" | "materials" | "hdri" | "hdriRes" | "models" | "modelRes">;
}

export const LIBRARY_PRESETS: readonly LibraryPreset[] = [
  {
    id: "basic",
    title: "Βασική επιλογή",
    description:
      "~260 επιμελημένα υλικά (σοβάδες, μπετόν, τούβλα, πέτρες, μάρμαρα, πλακάκια, ξύλα, κεραμίδια, πλακοστρώσεις, γκαζόν…) σε 1K, 16 ουρανοί HDRI, ~40 μοντέλα επίπλων/φυτών.",
    options: { res: "1K", materials: "curated", hdri: 16, hdriRes: "2k", models: 40, modelRes: "1k" },
  },
  {
    id: "full-1k",
    title: "Ολόκληρη η βιβλιοθήκη — 1K",
    description:
      "Όλα τα υλικά ambientCG + Poly Haven σε 1K (αρκεί για renders και AI εικόνες), όλοι οι εξωτερικοί ουρανοί HDRI (2k), όλα τα μοντέλα επίπλων/φυτών/αυτοκινήτων/φωτιστικών.",
    options: { res: "1K", materials: "all", hdri: "all", hdriRes: "2k", models: "all", modelRes: "1k" },
  },
  {
    id: "full-2k",
    title: "Ολόκληρη η βιβλιοθήκη — 2K",
    description: "Όπως η 1K αλλά με υλικά 2K για πολύ κοντινές λήψεις· περίπου τετραπλάσιος χώρος.",
    options: { res: "2K", materials: "all", hdri: "all", hdriRes: "2k", models: "all", modelRes: "1k" },
  },
];

const MIB = 1024 ** 2;
const GIB = 1024 ** 3;

/** Of one item on disk. Materials have five maps as JPEG. */
const AVG_BYTES = {
  material1K: 3.7 * MIB,
  material2K: 14 * MIB,
  hdri2k: 5.1 * MIB,
  model1k: 25 * MIB,
  preview: 12 * 1024,
};

/** Of the online catalogues, until they are read. */
const DEFAULT_COUNTS = {
  materials: 2500,
  hdris: 520,
  models: 150,
  curatedMaterials: 260,
  curatedHdris: 16,
  curatedModels: 40,
};

export function estimateLibraryBytes(
  presetId: LibraryPreset["id"],
  counts: Partial<typeof DEFAULT_COUNTS> = {},
): number {
  // Counts from the caller replace the assumed ones singly; the rest stay.
  const all = { ...DEFAULT_COUNTS, ...counts };
  const { options } = LIBRARY_PRESETS.find(({ id }) => id === presetId) ?? LIBRARY_PRESETS[0];
  // Only "all" looks at the catalogue's total. A number is taken as it is, even when the total is
  // smaller.
  const countOf = (which: string | number, total: number) => (which === "all" ? total : Number(which));
  const materials = options.materials === "curated" ? all.curatedMaterials : countOf(options.materials, all.materials);
  // For "basic": 260 materials of 3.7 MB, 16 skies of 5.1 and 40 models of 25 make about 2044 MB,
  // and the previews add some 4, so roughly 2 GB. The averages for skies and models fit "2k" and
  // "1k", which all presets use; a preset with other resolutions would need averages of its own.
  return (
    materials * (bytesOfMaterial(options.res) + AVG_BYTES.preview) +
    countOf(options.hdri, all.hdris) * (AVG_BYTES.hdri2k + AVG_BYTES.preview) +
    countOf(options.models, all.models) * (AVG_BYTES.model1k + AVG_BYTES.preview)
  );
}

function bytesOfMaterial(resolution: FetchOptions["res"]): number {
  if (resolution === "1K") return AVG_BYTES.material1K;
  // 4K has four times the pixels of 2K, so it is reckoned at 56 MB a material.
  return AVG_BYTES.material2K * (resolution === "4K" ? 4 : 1);
}

export function formatBytes(bytes: number): string {
  if (bytes < GIB) return `${Math.round(bytes / MIB)} MB`;
  // One decimal below 10 GB, none from there on.
  return `${(bytes / GIB).toFixed(bytes < 10 * GIB ? 1 : 0)} GB`;
}

/** What an estimate may turn out to be: "≈ 1,7 GB – 2,4 GB". */
export function sizeLabel(bytes: number): string {
  const rough = (share: number) => formatBytes(share * bytes).replace(".", ",");
  // The range runs from 15 % below the estimate to 20 % above it: 2.0 GB becomes 1,7 to 2,4.
  return `≈ ${rough(0.85)} – ${rough(1.2)}`;
}
