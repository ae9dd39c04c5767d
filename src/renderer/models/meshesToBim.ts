import type { Object3D } from "three";
import { noElements } from "../../shared/bim/assembly/elements";
import type { BimModel, ImportedMesh } from "../../shared/bim/model";
import type { BuildParams } from "../../shared/bim/params";
import { encodeF32, encodeU32 } from "../../shared/geometry/meshEncoding";
import { type Box3, meshBounds } from "../../shared/geometry/triMesh";
import { round } from "../../shared/geometry/vector";
import type { Point3 } from "../../shared/geometry/vector3";
import { withEnclosedStoreys } from "../../shared/meshes/enclosedStoreys";
import { detectLevels } from "../../shared/meshes/meshLevels";
import { isPane, isParapet } from "../../shared/meshes/meshNames";
import { withDerivedRooms } from "../../shared/meshes/sectionRooms";
import { storeyOfFoot, storeysOf } from "../../shared/meshes/storeys";
import { counted } from "../../shared/text/counted";
import type { ModelImportOptions, ModelImportResult } from "./modelImport";
import { type RawMesh, rawMeshes } from "./rawMeshes";
import { plantColour, slotFor } from "./slotNames";
import { apartFromSite, around } from "./surroundings";
import { detectUpAxis } from "./upAxis";

const MOST_STOREYS = 30;

export const NO_GEOMETRY = "Το αρχείο δεν περιέχει γεωμετρία (meshes).";

/** A building whose geometry is a scene's meshes, with the storeys and rooms that can be seen in them. */
export function meshesToBim(
  object: Object3D,
  fileName: string,
  { storeyHeight }: Pick<BuildParams, "storeyHeight">,
  options: ModelImportOptions = {},
): ModelImportResult {
  const read = rawMeshes(object, fileName).filter(({ indices }) => indices.length > 0);
  if (read.length === 0) throw new Error(NO_GEOMETRY);
  const { meshes: all, site } = apartFromSite(read);
  const building = all.filter((mesh) => !site.has(mesh));

  options.onProgress?.(0.7);

  const unit = unitOf(boundsOf(building), options);
  // Land lies more level than a house whose floors are few.
  const up = upAxisOf(all, options);
  const place = placer(unit.scale, up.axis, options.swapXY);
  for (const { positions } of all) place(positions);
  const { min, max } = boundsOf(building);
  const [w, d, h] = max.map((end, axis) => end - min[axis]);
  for (const { positions } of all) moveDown(positions, min);

  const floors = building.filter((mesh) => !isParapet(mesh));
  const levels = detectLevels(floors, w * d, { defaultHeight: storeyHeight });
  const ground = levels.floors[0];
  for (const { positions } of all) moveDown(positions, [0, 0, ground]);
  const storeys = storeysOf(levels, MOST_STOREYS);

  const hasPanes = all.some(isPane);
  const imported = all.map((mesh, i): ImportedMesh => {
    const storey = storeyOfFoot(storeys, meshBounds(mesh)?.min[2] ?? 0);
    return { ...encoded(mesh, options, hasPanes), id: `M${i}`, ifcType: site.has(mesh) ? "site" : "mesh", storey };
  });
  const raised = ` — το δάπεδο του ισογείου βρέθηκε ${ground.toFixed(2)} m πάνω από τη χαμηλότερη γεωμετρία και ορίστηκε ως στάθμη ±0,00`;
  const warnings = [
    ...unit.warnings,
    ...up.warnings,
    `Όροφοι: ${levels.notes.join("· ")}${ground > 0.05 ? raised : ""}.`,
  ];
  const triangles = imported.reduce((sum, mesh) => sum + mesh.triangles, 0);
  const [width, depth] = [round(w, 3), round(d, 3)];
  const derived = withDerivedRooms({
    ...noElements(),
    roof: null,
    storeys,
    imported,
    bbox: { minX: 0, minY: 0, maxX: width, maxY: depth },
    bbox3: { min: [0, 0, round(-ground, 3)], max: [width, depth, round(h - ground, 3)] },
    warnings,
    stats: {
      ...NOTHING_COUNTED,
      storeys: storeys.length,
      footprintArea: round(w * d, 1),
      importedMeshes: imported.length,
      importedTriangles: triangles,
    },
  });
  const size = [w, d, h].map((length) => length.toFixed(1)).join(" × ");
  return {
    bim: withEnclosedStoreys(derived.bim),
    params: { storeys: storeys.length, ...usualHeight(storeys[0].height) },
    source: "mesh",
    summary: [
      `${fileName}: ${imported.length} meshes, ${triangles} τρίγωνα, ${size} m (άξονας ύψους ${up.axis.toUpperCase()}),`,
      `${counted(storeys.length, "όροφος", "όροφοι")} από τις στάθμες δαπέδου.`,
      ...(site.size
        ? [
            `Περιβάλλων χώρος: ${counted(site.size, "στοιχείο", "στοιχεία")} (έδαφος, γείτονες, δρόμοι, δέντρα) από το αρχείο.`,
          ]
        : []),
      roomsIn(derived.bim),
    ].join(" "),
    warnings: [...warnings, ...derived.warnings],
  };
}

const NOTHING_COUNTED = {
  walls: 0,
  doors: 0,
  windows: 0,
  spaces: 0,
  columns: 0,
  slabs: 0,
  stairs: 0,
  balconies: 0,
  plans: 0,
  totalArea: 0,
  pairCoverage: 0,
};

/** A storey's height, where it may serve for others. */
export const usualHeight = (height: number): Pick<Partial<BuildParams>, "storeyHeight"> =>
  height >= 2.2 && height <= 4.5 ? { storeyHeight: round(height, 2) } : {};

const boundsOf = (meshes: readonly RawMesh[]): Box3 => around(meshes.map((mesh) => meshBounds(mesh)!));

/** Metres a unit. Nobody draws a building of 200 m, and only a town is longer than 2 km. */
function unitOf({ min, max }: Box3, { unitScale }: ModelImportOptions): { scale: number; warnings: string[] } {
  if (unitScale) return { scale: unitScale, warnings: [] };
  const size = Math.max(...max.map((end, axis) => end - min[axis]));
  if (size <= 200) return { scale: 1, warnings: [] };
  const [scale, unit] = size > 2000 ? [0.001, "mm"] : [0.01, "cm"];
  const guess = `Οι μονάδες του αρχείου εκτιμήθηκαν ως ${unit} (μέγεθος ${Math.round(size)})`;
  return { scale, warnings: [`${guess} — άλλαξέ το στην Εισαγωγή αν είναι λάθος.`] };
}

function upAxisOf(
  meshes: readonly RawMesh[],
  { upAxis, headerHint }: ModelImportOptions,
): { axis: "y" | "z"; warnings: string[] } {
  if (upAxis === "y" || upAxis === "z") return { axis: upAxis, warnings: [] };
  const { axis, confidence, scores } = detectUpAxis(meshes, headerHint);
  const how = confidence >= 0.6 ? "αυτόματη αναγνώριση" : "αβέβαιη εκτίμηση";
  const [y, z] = [scores.y, scores.z].map((score) => `${Math.round(100 * score)} %`);
  const found = `Άξονας ύψους: ${axis.toUpperCase()} (${how}, οριζόντιες επιφάνειες Y ${y} / Z ${z})`;
  const advice = "αν το μοντέλο φαίνεται πλαγιασμένο, άλλαξέ τον στην Εισαγωγή και πάτα «Επανεισαγωγή».";
  return { axis, warnings: [`${found} — ${advice}`] };
}

/** Brings positions into the model's space: metres, z up, and the plan a quarter turn round if it is wanted so. */
function placer(scale: number, up: "y" | "z", quarterTurn = false) {
  return (positions: Float64Array) => {
    for (let i = 0; i + 2 < positions.length; i += 3) {
      const [a, b, c] = [positions[i] * scale, positions[i + 1] * scale, positions[i + 2] * scale];
      const [x, y, z] = up === "y" ? [a, -c, b] : [a, b, c];
      positions[i] = quarterTurn ? -y : x;
      positions[i + 1] = quarterTurn ? x : y;
      positions[i + 2] = z;
    }
  };
}

function moveDown(positions: Float64Array, by: Readonly<Point3>): void {
  for (let i = 0; i < positions.length; i++) positions[i] -= by[i % 3];
}

type Look = Pick<ImportedMesh, "materialSlot" | "baseColor">;

function encoded(
  mesh: RawMesh,
  { useSceneMaterials }: ModelImportOptions,
  hasPanes: boolean,
): Omit<ImportedMesh, "id" | "ifcType" | "storey"> {
  const { name, positions, indices, roughness, metalness, opacity } = mesh;
  return {
    name,
    positions: encodeF32(positions),
    indices: encodeU32(indices),
    ...lookOf(mesh, useSceneMaterials, hasPanes),
    ...(roughness !== undefined && { roughness }),
    ...(metalness !== undefined && { metalness }),
    ...(opacity !== undefined && { opacity }),
    triangles: indices.length / 3,
  };
}

/** Light grey and white is what programs give to meshes without a material, or with a picture in place of a colour. */
function lookOf(mesh: RawMesh, useSceneMaterials = false, hasPanes = false): Look {
  const { name, material = "", colour, opacity } = mesh;
  const isDefault = !colour || /^#(?:[89a-f]{6}|([89a-f].)\1\1)$/.test(colour);
  const part = slotFor(name);
  // A door may be of a wood that is called after its leaves.
  const plant = isDefault && !part ? (plantColour(material) ?? plantColour(name)) : undefined;
  if (plant) return { baseColor: plant };
  const named = useSceneMaterials || isDefault ? (part ?? slotFor(material)) : undefined;
  // Tiles lie on floors as well as on roofs, and on no flat one.
  if (named === "roof" && isLevel(mesh)) return { materialSlot: /roof/i.test(name + material) ? "slabEdge" : "floor" };
  // Where a file has clear panes, what is solid of a window is its frame, however white.
  if (named === "glass" && hasPanes && opacity === undefined && slotFor(material) !== "glass") {
    return { materialSlot: "frames" };
  }
  if (named) return { materialSlot: named };
  return { ...(isDefault && { materialSlot: "exteriorWall" }), ...(colour && { baseColor: colour }) };
}

function isLevel(mesh: RawMesh): boolean {
  const { min, max } = meshBounds(mesh)!;
  return max[2] - min[2] < 0.03 * Math.max(max[0] - min[0], max[1] - min[1]);
}

function roomsIn({ spaces, storeys }: BimModel): string {
  if (spaces.length === 0) return "Δεν εντοπίστηκαν κλειστοί χώροι από την τομή.";
  const rooms = spaces.map(({ name, area, storey }) => {
    const floor = storeys.length > 1 ? ` [${storeys[storey]?.name ?? storey}]` : "";
    return `${name} ${area} m²${floor}`;
  });
  return `${counted(spaces.length, "χώρος", "χώροι")} από την τομή του μοντέλου (${rooms.join(", ")}) — μετονόμασέ τους αν χρειάζεται.`;
}
