import { buildBimFromPlans } from "../../../shared/bim/assembly/buildBim";
import { impossibleSize } from "../../../shared/bim/doubts";
import { applyFit } from "../../../shared/bim/elevations/applyFit";
import { mergeParams, ownWord } from "../../../shared/bim/mergeParams";
import type { BimModel, Space } from "../../../shared/bim/model";
import { withOpeningKind } from "../../../shared/bim/openings/openingKind";
import { type BuildParams, DEFAULT_PARAMS, defaultParams, plansFromFloors } from "../../../shared/bim/params";
import { spaceAround } from "../../../shared/bim/spaces";
import { storeyLabel } from "../../../shared/bim/storeyLabel";
import { dist, type Point } from "../../../shared/geometry/vector";
import { rederiveImportedModel } from "../../../shared/meshes/rederive";
import { leftBehindLine } from "../../../shared/project/leftBehind";
import { onItsStorey, roomsByHeight } from "../../../shared/project/newStoreys";
import { hangingStoreys, placeFloors } from "../../../shared/project/placeFloors";
import type { AiImage, Floor, Project, RenderRecord } from "../../../shared/project/project";
import { onChosenPlans, relaid } from "../../../shared/project/relaid";
import { withRebuiltModel, withRenamedRoom } from "../../../shared/project/roomNames";
import { onSurvey } from "../../../shared/project/surveyPlacement";
import { withParams } from "../../../shared/project/withParams";
import { lowerCameras, raised } from "../../../shared/scene/refreshCameras";
import { recomputeSun } from "../../../shared/scene/sun";
import { applySite } from "../../../shared/site/applySite";
import { counted } from "../../../shared/text/counted";
import { messageOf } from "../../../shared/text/messageOf";
import type { ModelActions } from "../state";
import type { StoreTools } from "../tools";

export function modelActions({ get, commit, showUi, markFresh }: StoreTools): ModelActions {
  return {
    setParams: (params) => commit(withParams(get().project, params), "params"),

    updateParams(patch) {
      const { project } = get();
      const params = mergeParams(project.params ?? defaultParams(), ownWord(patch));
      const next = withParams(project, params);
      commit({ ...next, scene: next.scene && recomputeSun(next.scene, params) }, "params");
    },

    setFit(fit) {
      const { fit: _, ...project } = get().project;
      commit(fit ? { ...project, fit } : project, "bim");
    },

    rebuildBim() {
      const { project: old } = get();
      const drawn = old.source === "dxf";
      if (drawn ? old.floors.length === 0 : !old.bim) return null;
      const params = old.params ?? defaultParams();
      const wrong = drawn && plansFromFloors(builtFloors(old, params)).flatMap((plan) => impossibleSize(plan) ?? []);
      if (wrong && wrong.length > 0) {
        showUi({ error: wrong[0] });
        return null;
      }
      let built: Built;
      try {
        built = onItsGround(drawn ? buildInPlace(old, params) : { project: old, bim: old.bim as BimModel });
      } catch (error) {
        showUi({ error: `Σφάλμα κατασκευής BIM: ${messageOf(error)}` });
        return null;
      }
      const { project, bim, told = [] } = built;
      if (!drawn) {
        commit({ ...project, bim });
        return bim;
      }
      const { isModelOutdated: _, ...next } = withRebuiltModel(project, bim);
      commit({
        ...next,
        params,
        stageStamps: { ...project.stageStamps, bim: new Date().toISOString() },
      });
      markFresh("bim");
      const toast = [...told, leftBehindLine(project, bim)].filter(Boolean).join(" ");
      if (toast) showUi({ toast });
      return bim;
    },

    rederiveImported(given) {
      const { project } = get();
      if (!project.bim || project.source === "dxf") return ["Μόνο για εισαγόμενα μοντέλα (IFC/OBJ/GLB)."];
      const old = project.params ?? defaultParams();
      const read = given ?? rederiveImportedModel(project.bim, old.storeyHeight);
      const bim = applySite(read.bim, project.site);
      const annotations = project.annotations.map((note) => onItsStorey(note, bim));
      const scene = project.scene && lowerCameras(project.scene, read.shiftZ);
      const lowered = <Picture extends RenderRecord | AiImage>(picture: Picture): Picture =>
        picture.view ? { ...picture, view: raised(picture.view, -read.shiftZ) } : picture;
      const [renders, aiImages] = [project.renders.map(lowered), project.aiImages.map(lowered)];
      const lastRooms = roomsByHeight(project.bim, bim, read.shiftZ);
      const next = withRebuiltModel({ ...project, annotations, scene, renders, aiImages, lastRooms }, bim);
      const movedNotes = annotations.filter((note, i) => note.storey !== project.annotations[i].storey).length;
      const ground = bim.storeys[0]?.height;
      commit(
        {
          ...next,
          params: {
            ...old,
            storeys: bim.storeys.length,
            storeyHeight: ground >= 2.2 && ground <= 4.5 ? ground : old.storeyHeight,
          },
          stageStamps: { ...project.stageStamps, bim: new Date().toISOString() },
        },
        "bim",
      );
      if (movedNotes === 0) return read.notes;
      const moved = counted(movedNotes, "σημείωση μεταφέρθηκε", "σημειώσεις μεταφέρθηκαν");
      return [...read.notes, `${moved} στον όροφο ${movedNotes === 1 ? "του χώρου της" : "του χώρου τους"}`];
    },

    setOpeningKind(id, kind) {
      const { project } = get();
      const opening = project.bim?.openings.find((one) => one.id === id);
      // Drawings keep the user's word in their interpretation instead.
      if (!project.bim || !opening || project.source === "dxf") return null;
      if (opening.kind === kind) return kind;
      const windowSill = project.params?.windowSill ?? DEFAULT_PARAMS.windowSill;
      commit({ ...project, bim: withOpeningKind(project.bim, opening, kind, windowSill) }, "scene");
      return kind;
    },

    renameSpaceAt(point, name, storey) {
      const { project } = get();
      const room = project.bim && roomNear(project.bim, point, storey);
      if (!project.bim || !room) return null;
      commit(withRenamedRoom(project, project.bim, room, name), "scene");
      return room.name;
    },
  };
}

interface Built {
  project: Project;
  bim: BimModel;
  /** Of floors that were moved, or that should be. */
  told?: string[];
}

/** Where the floors belong shows only once their walls are read. */
function buildInPlace(given: Project, params: BuildParams): Built {
  const project = params.plan3d ? given : onChosenPlans(given);
  const first = build(project, params);
  const placement = placeFloors(project, first, params);
  const placed = placement ? relaid(project, { ...project, floors: placement.floors }) : project;
  const bim = placement ? build(placed, params) : first;
  const hanging = hangingStoreys(bim);
  const news = hanging.filter((line) => !project.bim?.warnings.includes(line));
  const many = `${news.length} όροφοι πατούν λίγο ή καθόλου στον κάτω τους: δες τις προειδοποιήσεις.`;
  const told = [...(placement?.lines ?? []), ...(news.length > 1 ? [many] : news)];
  return { project: placed, bim: { ...bim, warnings: [...bim.warnings, ...hanging] }, told };
}

function onItsGround(built: Built): Built {
  // A 3D plan stands on paper, unless the user has asked for its ground; a survey waits for the building.
  if (built.bim.plan3d && !built.project.scene?.context.ground) return built;
  const { bim, site } = onSurvey(built.bim, built.project.site, built.project.floors);
  return { ...built, bim, project: { ...built.project, site } };
}

function build(project: Project, params: BuildParams): BimModel {
  const floors = builtFloors(project, params);
  const bim = applyFit(buildBimFromPlans(plansFromFloors(floors), params), project.fit);
  const level = params.plan3d && project.plan3d?.sheets.find(({ id }) => id === floors[0].id)?.storey;
  return level ? { ...bim, storeys: bim.storeys.map((storey) => ({ ...storey, name: storeyLabel(level) })) } : bim;
}

/** A 3D plan shows one floor at a time, which keeps its name. */
function builtFloors({ floors, activeFloorId }: Project, params: BuildParams): Floor[] {
  const shown = params.plan3d && floors.find((floor) => floor.id === (params.storeyPlans?.[0] ?? activeFloorId));
  return shown ? [shown] : floors;
}

/** The room at the point; outside all of them the one whose centre is nearest, on any storey. */
function roomNear(bim: BimModel, point: Point, storey?: number): Space | undefined {
  const rooms = storey === undefined ? bim.spaces : bim.spaces.filter((space) => space.storey === storey);
  const distance = (space: Space) => dist(space.centroid, point);
  return spaceAround(rooms, point) ?? bim.spaces.toSorted((a, b) => distance(a) - distance(b))[0];
}
