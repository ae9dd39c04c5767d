import type { DxfModel, LayerInfo } from "../dxf/model";
import { withoutAccents } from "../text/withoutAccents";
import { rolesByHeights } from "./rolesByHeights";
import { surveyEntities } from "./surveyEntities";
import { surveyUnits } from "./surveyUnits";
import type { SiteInterpretation, SiteLayer, SiteLayerRole } from "./types";

/** In Greek, Greek in Latin letters and English, without accents. In the order in which a layer's name is tested. */
const KEYWORDS: readonly (readonly [SiteLayerRole, RegExp])[] = [
  ["contour", /ισουψ|iso[uyi]+ps|υψομετρικες|hypso|cont(?!r)|topo.*line|level.*line|niveau|terrain|surface|dtm|εδαφ/i],
  ["spot", /υψομ|[yi]psom|spot|height|elev(?!at)|point|σημει|s[ih]mei|κορυφ|σταθμ|stath|z-?val|cota/i],
  [
    "boundary",
    /(?<![α-ω])ορι(?!ζ)|(?<![a-z])ori[oa]|bound|parcel|plot|prop(?!os)|(?<![a-z])lot|site.?line|οικοπ|[io]ikop|ιδιοκτ|idiokt|κτημ(?!ατ)|τεμαχ|γηπεδ/i,
  ],
  ["building", /κτ[ιη]ρ|κτισμ|kt[ih]r|ktism|building(?!.?line)|bldg|house|footprint|περιγρ.*κτ/i],
  ["road", /δρομ|(?<![α-ω])οδος|drom|(?<![a-z])odos|road|street|asphalt|ασφαλτ|κρασπ|krasp|kerb|curb|pavement/i],
  ["tree", /δεν[τδ]ρ|den[td]r|tree|φυτ|fyt|plant|veget|θαμν/i],
  ["text", /text|κειμ|keim|label|anno|dim|διαστ|title|frame|υπομν|legend|grid|κανναβ|kan+av/i],
];

type Judged = { role: SiteLayerRole; confidence: number };

/** By the layer's name, else by the kinds of what it holds. */
export function heuristicSiteLayerRole({ name, counts }: Pick<LayerInfo, "name" | "counts">): Judged {
  const plain = withoutAccents(name);
  const named = KEYWORDS.find(([, pattern]) => pattern.test(plain));
  if (named) return { role: named[0], confidence: 0.7 };
  const { polyline = 0, point = 0, text = 0, line = 0 } = counts;
  if (point > 5 && point > polyline) return { role: "spot", confidence: 0.5 };
  if (polyline > 8 && text === 0 && line < polyline) return { role: "contour", confidence: 0.4 };
  if (text > 0 && polyline + point + line === 0) return { role: "text", confidence: 0.6 };
  return { role: "ignore", confidence: 0.3 };
}

/** Those of the drawing that hold something, and those of a survey that was inserted into it as a block. */
function layersOf(dxf: DxfModel): Pick<LayerInfo, "name" | "counts">[] {
  const own = dxf.layers.filter(({ total }) => total > 0);
  const names = new Set(own.map(({ name }) => name));
  const inserted = new Map<string, LayerInfo["counts"]>();
  for (const { layer, kind } of surveyEntities(dxf)) {
    if (names.has(layer)) continue;
    const counts = inserted.get(layer) ?? {};
    counts[kind] = (counts[kind] ?? 0) + 1;
    inserted.set(layer, counts);
  }
  return [...own, ...[...inserted].map(([name, counts]) => ({ name, counts }))];
}

/** Where a layer's name doesn't tell what it holds, the heights on it do. */
export function heuristicSiteInterpretation(dxf: DxfModel): SiteInterpretation {
  const units = surveyUnits(dxf);
  const judged = layersOf(dxf).map((layer) => ({ name: layer.name, ...heuristicSiteLayerRole(layer) }));
  const isNamed = ({ role, confidence }: Judged) => confidence >= 0.7 && role !== "text";
  const byHeights = rolesByHeights(
    dxf,
    units,
    judged.filter((layer) => !isNamed(layer)).map(({ name }) => name),
    judged.filter((layer) => isNamed(layer) && layer.role === "contour").map(({ name }) => name),
  );
  const layers = judged.map((layer): SiteLayer => {
    if (isNamed(layer)) return layer;
    const role = byHeights.get(layer.name);
    if (role) return { name: layer.name, role, confidence: 0.6 };
    // Many polylines without heights are walls, furniture or parking lots.
    return layer.role === "contour" ? { name: layer.name, role: "ignore", confidence: 0.3 } : layer;
  });
  return { units, layers };
}
