import { parse } from "node:path";
import type { MapRole } from "../../shared/library/libraryMaterial";

/** A word counts where no further letter follows it: "Colorful" names no map. */
const wordsOf = (...words: string[]): RegExp => new RegExp(`(?:${words.join("|")})(?![a-z])`, "gi");

const ROLES: Readonly<Record<MapRole, RegExp>> = {
  color: wordsOf("color", "colour", "albedo", "diffuse", "basecolor", "base_color", "diff", "col"),
  normal: wordsOf("normalgl", "normaldx", "normal", "nrm", "nor_gl", "nor_dx", "norm"),
  roughness: wordsOf("roughness", "rough", "rgh"),
  ao: wordsOf("ambientocclusion", "ambient_occlusion", "occlusion", "^ao$", "_ao", "ao_"),
  displacement: wordsOf("displacement", "height", "disp", "bump"),
  metalness: wordsOf("metalness", "metallic", "metal"),
};

interface Match {
  role: MapRole;
  /** Characters of the name behind the word. */
  rest: number;
}

/** What a file's name says that it shows. "Metal032_Color" is the colours of a metal: the last word counts. */
function matchOf(name: string): Match | null {
  const matches = (Object.keys(ROLES) as MapRole[]).flatMap((role): Match[] =>
    [...name.matchAll(ROLES[role])].map((found) => ({ role, rest: name.length - found.index - found[0].length })),
  );
  return matches.reduce<Match | null>((last, one) => (last && last.rest <= one.rest ? last : one), null);
}

/** The file for each map among the images of one material. */
export function mapsAmong(files: readonly string[]): Partial<Record<MapRole, string>> {
  const named = files.flatMap((file) => {
    const { name } = parse(file);
    const match = matchOf(name);
    return match ? [{ file, name, ...match }] : [];
  });
  // Catalogues lay a picture of the whole beside the maps: "Metal032.png" beside "Metal032_2K-JPG_Color.jpg".
  const isPictureOfAll = ({ name, role }: (typeof named)[number]) =>
    named.some((other) => other.role !== role && other.name.startsWith(`${name}_`));

  const maps: Partial<Record<MapRole, string>> = {};
  const best = named.filter((one) => !isPictureOfAll(one)).toSorted((a, b) => a.rest - b.rest || dx(a) - dx(b));
  for (const { role, file } of best) maps[role] ??= file;
  return maps;
}

/** These reliefs are turned inside out for the engine. */
const dx = ({ name }: { name: string }): number => Number(/dx(?![a-z])/i.test(name));

/** "Oak_Color" and "Oak_Roughness" are both of "Oak". */
export const baseNameOf = (file: string): string =>
  [ROLES.color, ROLES.normal, ROLES.roughness]
    .reduce((name, words) => name.replace(new RegExp(words.source, "i"), ""), parse(file).name)
    .replace(/[_\-\s]+$/, "");
