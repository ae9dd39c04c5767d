import { withoutAccents } from "../text/withoutAccents";

const LATIN = new Map(
  "α a,β v,γ g,δ d,ε e,ζ z,η i,θ th,ι i,κ k,λ l,μ m,ν n,ξ x,ο o,π p,ρ r,σ s,ς s,τ t,υ y,φ f,χ ch,ψ ps,ω o"
    .split(",")
    .map((pair) => pair.split(" ") as [string, string]),
);

function transliterated(letter: string): string {
  const small = letter.toLowerCase();
  const latin = LATIN.get(small) ?? letter;
  return small === letter ? latin : latin[0].toUpperCase() + latin.slice(1);
}

/** A name that every reader of OBJ files accepts: "Ξύλο δρυός" becomes "Xylo_dryos". */
export const objIdent = (text: string): string =>
  withoutAccents(text)
    .replace(/[Α-Ωα-ω]/g, transliterated)
    .replace(/[^A-Za-z0-9._-]+/g, "_")
    .replace(/^_+|_+$/g, "") || "x";

/** Gives each name once: the second "Wall" is "Wall_2". */
export function uniqueNames(separator = "_"): (name: string) => string {
  const taken = new Set<string>();
  const counts = new Map<string, number>();
  return (name) => {
    let count = counts.get(name) ?? 1;
    let unique = name;
    while (taken.has(unique)) unique = `${name}${separator}${++count}`;
    counts.set(name, count);
    taken.add(unique);
    return unique;
  };
}

const BY_HEAD = new Map<string, string>([
  ["slab", "IfcSlab"],
  ["baseboard", "IfcCovering"],
  ["coping", "IfcCovering"],
  ["cornice", "IfcCovering"],
  ["plinth", "IfcCovering"],
  ["column", "IfcColumn"],
  ["beam", "IfcBeam"],
  ["roof", "IfcRoof"],
  ["stair", "IfcStair"],
  ["railing", "IfcRailing"],
  ["furniture", "IfcFurnishingElement"],
  ["casework", "IfcFurnishingElement"],
  ["annotation", "Proxy_Note"],
  ["terrain", "Site_Terrain"],
  ["ground", "Site_Ground"],
  ["neighbour", "Site_Neighbour"],
  ["trees", "Site_Tree"],
  ["tree", "Site_Tree"],
  ["road", "Site_Road"],
  ["fence", "Site_Fence"],
  ["plotwall", "Site_Fence"],
  ["prop", "Site_Prop"],
  ["site", "Site_Element"],
  ["downpipe", "IfcPipeSegment"],
  ["gutter", "IfcPipeSegment"],
]);

/** What an element of the scene is to a BIM program, by its name in the scene. */
export function bimClassOf(elementName: string): string {
  const name = elementName.replace(PART_NUMBER, "");
  const n = name.toLowerCase();
  const [head] = n.split(/[:#]/, 1);
  if (head === "wall") {
    if (n.includes(":fence") || n.startsWith("wall:fn")) return "Site_Fence";
    return /^wall:p[pw]/.test(n) ? "IfcWall_Parapet" : "IfcWall";
  }
  if (head === "opening") return n.endsWith(":door") ? "IfcDoor" : "IfcWindow";
  if (/^(sl\d|sl-|bl\d)/.test(n)) return "IfcSlab";
  if (/^(floor|ceiling)-/.test(n)) return "IfcCovering";
  if (n.endsWith("-step")) return "IfcStair";
  if (head === "imported") return importedClassOf(name);
  return BY_HEAD.get(head) ?? "IfcBuildingElementProxy";
}

/** Files of this application come back with the classes that it gave them. */
function importedClassOf(elementName: string): string {
  const [, type = "", ...name] = elementName.split(":");
  if (/^ifc/i.test(type)) return `Ifc${type.charAt(3).toUpperCase()}${type.slice(4).toLowerCase()}`;
  const own = name.join(":");
  const given = /^(Site_[A-Z][a-z]+|IfcWall_Parapet|Ifc[A-Za-z]+)_/.exec(own)?.[1] ?? bimClassOf(own);
  if (type === "site") return given.startsWith("Site_") ? given : "Site_Element";
  return given === "IfcBuildingElementProxy" ? "Mesh" : given;
}

/** What an element is called in an OBJ: its class, and its own name behind that. */
export function objectNameOf(elementName: string): string {
  const given = bimClassOf(elementName);
  const own = objIdent(elementName.replace(/^(imported:\p{L}+:|\p{L}+[:#-])/u, ""));
  return own.startsWith(`${given}_`) ? own : `${given}_${own}`;
}

/** At the end of the name of one of an element's parts. */
export const PART_NUMBER = /#\d+$/;
