/*
 * Puts the project into words for the assistant, as lines joined by line breaks. stageContext
 * hands the project and the stage to the functions in SECTIONS, one after the other, and gathers
 * what they return. A section answers with a string, with an array of lines, or with something
 * falsy when it has nothing to say; falsy answers drop out there, which is why sections can end in
 * a bare && chain. Sections only read the project and pass nothing to one another, so their order
 * decides no more than the order of the text.
 */
import { annotationsSummary } from "../../../shared/bim/notes/noteTexts";
import { scheduleSummary } from "../../../shared/bim/openings/schedule";
import { summarizeBim } from "../../../shared/bim/summarizeBim";
import type { Project } from "../../../shared/project/project";
import { activeFloorOf } from "../../../shared/project/projectRecord";
import type { StageId } from "../../../shared/project/stages";
import { FACADES } from "../../../shared/scene/viewGeometry";
import { summarizeSite } from "../../../shared/site/summarizeSite";
import { store } from "../../store/store";

/** A part of the context; without lines it has nothing to say. */
type Section = (project: Project, stage: StageId) => string[] | string | false | null | undefined;

/** The project in words, for the assistant: what it may have to know at this stage. */
export const stageContext = (stage: StageId, project = store().project): string =>
  SECTIONS.flatMap((section) => section(project, stage) || []).join("\n");

/**
 * At other stages the scene setup stays out of the text, even when the project has one.
 */
const FROM_SCENE_ON: readonly StageId[] = ["scene", "render", "ai", "export"];

/**
 * One entry per floor, such as "Ground (a.dxf, 1200 entities)". Without an active floor the name
 * is given as "-".
 */
const floors: Section = (project) => {
  if (project.floors.length === 0) return null;
  const list = project.floors.map(({ name, dxf }) => `${name} (${dxf.fileName}, ${dxf.stats.entityCount} entities)`);
  return `Floor plans: ${list.join("; ")}. Active floor: ${activeFloorOf(project)?.name ?? "-"}.`;
};

/**
 * Speaks of the active floor alone. Layers with the role "ignore" are left out of the first line,
 * but the last one lists the drawing's layers with their totals whatever their role, so a layer
 * that was wrongly ignored can still be noticed.
 */
const layers: Section = (project) => {
  const floor = activeFloorOf(project);
  if (!floor) return null;
  const { units, wallThicknessHints: walls, blocks, layers: read } = floor.interpretation;
  const roles = (items: readonly { name: string; role: string }[]) =>
    items.map(({ name, role }) => `${name}=${role}`).join(", ");
  return [
    `Layer roles (active floor): ${roles(read.filter(({ role }) => role !== "ignore"))}`,
    `Units: ${units.unit} (×${units.toMeters}). Wall thickness hints: ext ${walls.exterior} m, int ${walls.interior} m.`,
    ...(blocks.length > 0 ? [`Blocks: ${roles(blocks)}`] : []),
    `All layers: ${floor.dxf.layers.map(({ name, total }) => `${name}(${total})`).join(", ")}`,
  ];
};

const plan3d: Section = ({ plan3d: plan }) => {
  if (!plan) return null;
  const sheets = plan.sheets.map(({ title, mode, labels, extraFurniture }) => {
    const walls = mode === "layers" ? "the drawing's layers" : "Claude's reading, snapped to the CAD lines";
    // The labels "none" and "part" don't count as furniture: with the labels sofa, part and none
    // and two extra pieces, the sheet is told to have 3.
    const named = Object.values(labels).filter((label) => label !== "none" && label !== "part");
    return `${title} (walls from ${walls}; ${named.length + extraFurniture.length} pieces of furniture)`;
  });
  return `3D FLOOR PLAN project («3D κάτοψη»): walls cut at ${plan.wallHeight} m, no ceilings or roof; only the floor on screen is in the model. Floors: ${sheets.join("; ")}. Walls and furniture are corrected by the user with clicks in the «3D κάτοψη» section, not with tools.`;
};

/**
 * Parameters go in whole, as JSON, the model only as a summary. Either can be there without the
 * other.
 */
const building: Section = ({ params, bim }) => [
  ...(params ? [`Params: ${JSON.stringify(params)}`] : []),
  ...(bim ? [`BIM: ${summarizeBim(bim, params ?? undefined)}`] : []),
];

const scene: Section = ({ scene: setup }, stage) =>
  setup && FROM_SCENE_ON.includes(stage) && `Scene setup: ${JSON.stringify(setup)}`;

/**
 * The first record of each list is taken out and told as the latest, so both lists must be kept
 * newest first. The rest is counted and the first added again: of three renders two are left in
 * the rest, and the text says 3. An empty list leaves the first undefined and its line out.
 */
const pictures: Section = ({ renders: [render, ...renders], aiImages: [image, ...images] }) => {
  const score = render?.critique ? `, score ${render.critique.score}` : "";
  return [
    ...(render
      ? [`Renders: ${renders.length + 1} (latest ${render.createdAt}, ${render.samples} samples${score})`]
      : []),
    ...(image ? [`AI images: ${images.length + 1} (latest prompt: ${image.prompt.slice(0, 200)})`] : []),
  ];
};

/**
 * Holds for whatever source is not "dxf". A model without a list of imported elements is told to
 * have 0 meshes.
 */
const importedModel: Section = ({ source, bim }) =>
  source !== "dxf" &&
  `MODEL SOURCE: imported ${source.toUpperCase()} file — geometry is fixed (no DXF reconstruction); walls/openings/spaces were translated from the file, other elements are meshes (${bim?.imported?.length ?? 0}).`;

/**
 * Two lines at most: the survey's own summary, and what the model made of the terrain. The second
 * needs the model's site record; until that is there, the summary goes alone.
 */
const survey: Section = ({ site, bim }) => {
  if (!site) return null;
  const { terrain, plotArea, earthworks } = bim?.site ?? {};
  if (!bim?.site) return summarizeSite(site);
  // Coverage is a fraction here and a percentage in the text: 0.254 becomes "25.4 %". A missing
  // one counts as 0, while a missing floor area ratio shows as "-".
  const { coverage = 0, farRatio } = bim.stats;
  const ground = terrain
    ? `${terrain.cols}×${terrain.rows} grid, survey z ${terrain.zMin}–${terrain.zMax} m, ground floor at ${terrain.datum} m`
    : "flat";
  const plot = `; plot ${plotArea} m², coverage ${(coverage * 100).toFixed(1)} %, FAR ${farRatio ?? "-"}`;
  const moved = earthworks
    ? `; earthworks (platform ${earthworks.platformLevel} m): cut ${earthworks.cut} m³, fill ${earthworks.fill} m³`
    : "";
  return [summarizeSite(site), `Terrain: ${ground}${plot}${moved}`];
};

const folder: Section = ({ folder: record }) => {
  if (!record) return null;
  const { files = [], study, approximate } = record;
  // Only sheets marked for use are named. The storey is compared with null because 0 is a storey
  // too, and has to be told.
  const used = (study?.sheets ?? [])
    .filter(({ use }) => use)
    .map(({ title, kind, storey }) => `${title} [${kind}${storey === null ? "" : ` storey ${storey}`}]`);
  // A single drawing comes from no folder.
  if (files.length + used.length === 0 && !approximate) return null;
  const traced = approximate ? " — part of the model was TRACED from PDF/image and is approximate" : "";
  // Brings its own leading space and gives an empty string when there is no text. The parts can
  // therefore be joined with nothing between them, and an absent one leaves no gap.
  const told = (label: string, text = "") => (text ? ` ${label}: ${text}` : "");
  return [
    `PROJECT FOLDER (${files.length} files; drawings used: ${used.join("; ") || "-"})${traced}.`,
    told("Heights/roof from the drawings", study?.building?.evidence?.join(" ")),
    told("Finishes named in the folder", study?.building?.finishes),
    told("Conflicts between drawings", study?.conflicts?.map(({ text }) => text).join(" | ")),
    told("Missing", study?.missing?.join(" | ")),
  ].join("");
};

const notes: Section = ({ annotations, bim, scene: setup }) =>
  bim && annotationsSummary(annotations, bim, setup?.furnitureVolumes);

const schedule: Section = ({ schedule: items, bim }) => bim && items && scheduleSummary(bim, items);

/**
 * The list names disabled references too; only the number counts the enabled ones. With two of
 * three enabled it says "2 enabled" and gives three labels. A target of "all" is not written out.
 */
const references: Section = ({ references: all }) => {
  if (all.length === 0) return null;
  const list = all.map(({ label, target }) => (target && target !== "all" ? `${label} → ${target}` : label));
  return `References (${all.filter(({ enabled }) => enabled).length} enabled): ${list.join("; ")}`;
};

/**
 * Without an area or items, the scene and ai stages get a request to propose them, and other
 * stages get nothing. Once something is defined, it is told at every stage.
 */
const surroundings: Section = ({ ai }, stage) => {
  const { neighbourhood = "", items = [] } = ai.surroundings ?? {};
  if (!neighbourhood && items.length === 0) {
    return (
      (stage === "scene" || stage === "ai") &&
      "SURROUNDINGS: not defined yet — propose them with set_surroundings (per compass direction: road, neighbour, garden, trees, sea, mountain, fence, open…) from the location, the survey and the brief, and ask the user to confirm."
    );
  }
  const list = items.map(
    ({ dir, kind, text, distance }) => `${dir}: ${kind} — ${text}${distance === undefined ? "" : ` (~${distance} m)`}`,
  );
  const area = neighbourhood && `${neighbourhood}. `;
  return `SURROUNDINGS (per compass direction, authoritative for exterior backgrounds; edit with set_surroundings): ${area}${list.join("; ")}`;
};

/**
 * Five decimals of a degree are about a metre on the ground.
 */
const sitePoint: Section = ({ ai }) => {
  const point = ai.site?.point;
  return (
    point &&
    `SITE POINT: the plot was located by a single point (${point.lat.toFixed(5)}, ${point.lon.toFixed(5)}) — no survey; the satellite image/surroundings come from it.`
  );
};

/**
 * A room is named only for interior cameras that have one, as in "Cam 1 [interior]: Kitchen,
 * locked".
 */
const cameras: Section = ({ scene: setup }) => {
  if (!setup || setup.cameras.length === 0) return null;
  const list = setup.cameras.map(({ name, type, room, typeLocked }) => {
    const place = type === "interior" && room ? `: ${room}` : "";
    return `${name} [${type}]${place}${typeLocked ? ", locked" : ""}`;
  });
  return `CAMERAS: ${list.join("; ")}`;
};

/**
 * Texts are cut at 120 characters to keep the context short. Facades are walked in the order of
 * FACADES, not in that of the record, and those without text are left out.
 */
const sheets: Section = ({ ai: { rooms = {}, facades = {} } }) => {
  const ofRooms = Object.values(rooms).map(
    ({ room, items, materials = "" }) => `${room}: ${items.length} items; ${materials.slice(0, 120)}`,
  );
  const ofFacades = FACADES.flatMap((facade) =>
    facades[facade] ? [`${facade}: ${facades[facade].slice(0, 120)}`] : [],
  );
  return [
    ...(ofRooms.length > 0 ? [`ROOM SHEETS (established by accepted AI images): ${ofRooms.join(" | ")}`] : []),
    ...(ofFacades.length > 0 ? [`FACADE SHEETS: ${ofFacades.join(" | ")}`] : []),
  ];
};

/**
 * Stands below the sections because the array reads them as soon as the module loads. stageContext
 * can stand above it, as it reads the array only when called. A new section has no effect until it
 * is listed here.
 */
const SECTIONS: readonly Section[] = [
  floors,
  layers,
  plan3d,
  building,
  scene,
  pictures,
  importedModel,
  survey,
  folder,
  notes,
  schedule,
  references,
  surroundings,
  sitePoint,
  cameras,
  sheets,
];
