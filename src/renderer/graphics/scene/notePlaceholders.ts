import { type BufferGeometry, CylinderGeometry, DoubleSide, Group, type Mesh, type Side } from "three";
import type { Annotation } from "../../../shared/bim/annotation";
import type { Point3 } from "../../../shared/bim/model";
import type { MaterialDef } from "../../../shared/scene/material";
import type { SceneSetup } from "../../../shared/scene/setup";
import { buildFurniture, libraryModel } from "../furniture/buildFurniture";
import { foliage } from "../furniture/foliage";
import { type FurnitureMaterial, type FurniturePalette, furnitureMaterials } from "../furniture/palette";
import { placeModel } from "../furniture/placeModel";
import { plainMaterial } from "../kit/plainMaterial";
import { box, solid, upright } from "../kit/solids";
import type { GeometryList, MaterialPool } from "../kit/types";
import { carFigure, personFigure } from "./figures";

const STONE = plainMaterial("Πέτρα τζακιού", "#8d8578", 0.95, { pattern: "stone", patternScale: 0.6 });
const FIREBOX = plainMaterial("Εστία", "#141210", 0.9);
const SCREEN = plainMaterial("Οθόνη", "#0a0a0c", 0.3, { metalness: 0.2 });
const SHADE = plainMaterial("Αμπαζούρ", "#f1e4c8", 0.8);
const POT = plainMaterial("Γλάστρα", "#9a5a3c", 0.9);
const CANVAS = plainMaterial("Πίνακας", "#b9a37a", 0.8);

/** The breast of a fireplace reaches this high above its base. */
const BREAST_TOP = 2.4;

/**
 * What a pinned object looks like, so that renders and AI images carry it: x along its width, y along its depth,
 * standing on z = 0. Null for a mere note.
 */
export function buildAnnotationPlaceholder(
  note: Annotation,
  pool: MaterialPool,
  setup: Pick<SceneSetup, "materials" | "furnitureVolumes" | "furnitureModels">,
  geometries: GeometryList,
): Group | null {
  const { id, kind, size } = note;
  const { w, d, h } = size;
  if (kind === "note") return null;
  const workshop = new Workshop(furnitureMaterials(setup), pool, geometries);
  const look = note.look ?? (setup.furnitureVolumes ? "volume" : undefined);
  if (look === "volume") {
    const top = Math.max(0.02, h);
    return new Group().add(workshop.box("volume", [w, d, top], [0, 0, top / 2]));
  }
  const model = look === "plain" ? null : libraryModel(look, kind, id, setup);
  if (model) {
    const figure = placeModel(model, [Math.max(w, d), Math.min(w, d), h], pool, geometries);
    if (d > w) figure.rotation.z = Math.PI / 2;
    return new Group().add(figure);
  }
  if (kind === "person") return personFigure(h, pool, geometries);
  if (kind === "car") {
    const cabin = { length: 0.52 * w, width: 0.92 * d, x: -0.05 * w };
    return carFigure({ length: w, width: d, cabin, axle: 0.32 * w }, pool, geometries);
  }
  if (Object.hasOwn(OBJECTS, kind)) return new Group().add(...OBJECTS[kind](size, workshop));
  const piece = buildFurniture(
    {
      id,
      storey: note.storey,
      name: note.text,
      kind,
      bbox: { minX: -w / 2, minY: -d / 2, maxX: w / 2, maxY: d / 2 },
      rotation: 0,
      elevation: 0,
      height: h,
      look: "plain",
    },
    pool,
    setup,
    geometries,
  );
  if (!piece) return null;
  // It is no furniture of the model, and its own turn must outlast that of the note.
  piece.name = "";
  return new Group().add(piece);
}

/** Makes parts by their sides and centre, of a material of the furniture or of their own. */
class Workshop {
  constructor(
    private readonly palette: FurniturePalette,
    private readonly pool: MaterialPool,
    private readonly geometries: GeometryList,
  ) {}

  box(material: FurnitureMaterial | MaterialDef, [sx, sy, sz]: Point3, at: Point3): Mesh {
    return box(sx, sy, sz, ...at, this.materialOf(material), this.geometries);
  }

  /** Of a geometry of the engine, which stands along y. */
  round(material: FurnitureMaterial | MaterialDef, geometry: BufferGeometry, z: number, side?: Side): Mesh {
    const mesh = upright(solid(geometry, this.materialOf(material, side), this.geometries));
    mesh.position.z = z;
    return mesh;
  }

  private materialOf(material: FurnitureMaterial | MaterialDef, side?: Side) {
    return this.pool.get(typeof material === "string" ? this.palette[material] : material, side);
  }
}

const OBJECTS: Readonly<Record<string, (size: Annotation["size"], workshop: Workshop) => Mesh[]>> = {
  fireplace({ w, d, h }, workshop) {
    const parts = [
      workshop.box(STONE, [w, d, h], [0, 0, h / 2]),
      workshop.box(FIREBOX, [0.6 * w, 0.05, 0.5 * h], [0, -d / 2 - 0.02, 0.3 * h]),
    ];
    const breast = BREAST_TOP - h;
    if (breast > 0) parts.push(workshop.box(STONE, [0.45 * w, 0.6 * d, breast], [0, 0.15 * d, h + breast / 2]));
    return parts;
  },
  hood: ({ w, d, h }, workshop) => [
    workshop.box("steel", [w, d, h], [0, 0, h / 2]),
    workshop.box("steel", [0.25, 0.25, 0.8], [0, 0.2 * d, h + 0.4]),
  ],
  tv: ({ w, d, h }, workshop) => [workshop.box(SCREEN, [w, d, h], [0, 0, h / 2])],
  lamp: ({ w, h }, workshop) => [
    // Open below, where one looks into it.
    workshop.round(SHADE, new CylinderGeometry(w / 2, w / 4, h, 20, 1, true), h / 2, DoubleSide),
    workshop.round("leg", new CylinderGeometry(0.008, 0.008, 0.6, 6), h + 0.3),
  ],
  plant: ({ w, h }, workshop) => [
    workshop.round(POT, new CylinderGeometry(0.4 * w, 0.3 * w, 0.3 * h, 16), 0.15 * h),
    workshop.round("leaves", foliage(0.6 * w), 0.3 * h + 0.5 * w),
  ],
  artwork: ({ w, d, h }, workshop) => [
    workshop.box("woodDark", [w, d, h], [0, 0, h / 2]),
    workshop.box(CANVAS, [w - 0.08, d + 0.01, h - 0.08], [0, 0, h / 2]),
  ],
};
