import type { Annotation } from "../../../shared/bim/annotation";
import type { BimModel } from "../../../shared/bim/model";
import { defaultSizeOf } from "../../../shared/bim/notes/kinds";
import { makeAnnotation, wallAngleAt } from "../../../shared/bim/notes/makeAnnotation";
import { roomAt } from "../../../shared/bim/spaces";
import type { Point } from "../../../shared/geometry/vector";
import { randomDigits } from "../../../shared/project/projectRecord";
import { inRoom } from "../../../shared/project/roomNames";
import type { AnnotationActions } from "../state";
import type { StoreTools } from "../tools";

export function annotationActions({ get, commit, amendAll, markStale }: StoreTools): AnnotationActions {
  const add = (storey: number, position: Point, text: string, own?: Partial<Annotation>): Annotation | null => {
    const { project } = get();
    if (!project.bim) return null;
    const id = `A${Date.now().toString(36)}${randomDigits(3)}`;
    const made = makeAnnotation(project.bim, storeyOf(project.bim, storey, position), position, text, id);
    const note = { ...made, ...own };
    commit({ ...project, annotations: [...project.annotations, note] }, "scene");
    return note;
  };

  return {
    addAnnotation: (storey, position, text) => (text.trim() ? add(storey, position, text) : null),

    addObject(storey, position, kind, text) {
      if (kind === "note") return null;
      const { w, d, h, z } = defaultSizeOf(kind);
      return add(storey, position, text, { kind, placeholder: true, size: { w, d, h }, z });
    },

    updateAnnotation(id, patch) {
      const { project } = get();
      const annotations = project.annotations.map((note) =>
        note.id === id ? patched(note, patch, project.bim) : note,
      );
      commit({ ...project, annotations }, "scene");
    },

    removeAnnotation(id) {
      const { project } = get();
      commit({ ...project, annotations: project.annotations.filter((note) => note.id !== id) }, "scene");
    },

    replaceSheetAnnotations(room, annotations) {
      const { bim } = get().project;
      amendAll((project) => {
        // They have their places in this model.
        if (project.bim !== bim) return {};
        const others = project.annotations.filter((note) => note.source !== "sheet" || note.room !== room);
        return { annotations: [...others, ...annotations] };
      });
      markStale("render");
    },

    setAnnotationEstablished(id, look) {
      const looked = (note: Annotation): Annotation => {
        if (note.id !== id) return note;
        const { established: _, ...rest } = note;
        return look ? { ...rest, established: look } : rest;
      };
      // The picture may be done when another floor of its 3D plan is shown.
      const onHiddenFloors = (notes: Record<string, Annotation[]>) =>
        Object.fromEntries(Object.entries(notes).map(([floor, own]) => [floor, own.map(looked)]));
      amendAll(({ annotations, plan3d }) => ({
        annotations: annotations.map(looked),
        ...(plan3d?.notes && { plan3d: { ...plan3d, notes: onHiddenFloors(plan3d.notes) } }),
      }));
    },
  };
}

/** A click on a storey that has no room there means the storey that has one. */
function storeyOf(bim: BimModel, clicked: number, point: Point): number {
  const hasRoom = (storey: number) => roomAt(bim, storey, point) !== undefined;
  if (hasRoom(clicked)) return clicked;
  return bim.storeys.find(({ index }) => hasRoom(index))?.index ?? clicked;
}

function patched(old: Annotation, patch: Partial<Annotation>, bim: BimModel | null): Annotation {
  const note = { ...old, ...patch };
  if (!bim) return note;
  const placed = patch.position ? movedTo(note, old, patch, bim) : note;
  return patch.text !== undefined && !patch.kind ? reworded(placed, old, patch, bim) : placed;
}

function movedTo(note: Annotation, old: Annotation, patch: Partial<Annotation>, bim: BimModel): Annotation {
  const followsWall = old.rotationDeg === null || old.rotationDeg === wallAngleAt(bim, old.storey, old.position);
  const turnsItself = patch.rotationDeg === undefined && followsWall;
  const rotationDeg = turnsItself ? wallAngleAt(bim, note.storey, note.position) : note.rotationDeg;
  return inRoom({ ...note, rotationDeg }, roomAt(bim, note.storey, note.position));
}

/**
 * New words make a new object, unless the user has shaped the old one. Every keystroke comes through here, so whatever
 * the old words had not given is the user's, and stays.
 */
function reworded(note: Annotation, old: Annotation, patch: Partial<Annotation>, bim: BimModel): Annotation {
  const before = makeAnnotation(bim, old.storey, old.position, old.text, old.id);
  const sized = (["w", "d", "h"] as const).some((side) => old.size[side] !== before.size[side]);
  if (old.look || old.kind !== before.kind || sized) return note;
  const after = makeAnnotation(bim, note.storey, note.position, note.text, note.id);
  return {
    ...note,
    kind: after.kind,
    size: patch.size ?? after.size,
    z: patch.z ?? (old.z === before.z ? after.z : old.z),
    placeholder: patch.placeholder ?? (old.placeholder === before.placeholder ? after.placeholder : old.placeholder),
    rotationDeg: note.rotationDeg ?? after.rotationDeg,
  };
}
