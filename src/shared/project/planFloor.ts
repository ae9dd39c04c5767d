import type { Project } from "./project";

/**
 * The 3D plan with another floor on show: each has its notes, and no room of one is taken for a room of the other. They may
 * lie side by side on their sheet, so the plan's own views are made anew.
 */
export function withPlanFloor(project: Project, id: string): Project {
  const { plan3d, params, activeFloorId, annotations, scene } = project;
  if (!plan3d || !params || id === activeFloorId) return project;
  const notes = new Map(Object.entries(plan3d.notes ?? {})).set(activeFloorId, annotations);
  const shown = notes.get(id) ?? [];
  notes.delete(id);
  return {
    ...project,
    activeFloorId: id,
    annotations: shown,
    scene: scene && { ...scene, cameras: scene.cameras.map(({ isOwn: _, ...camera }) => camera) },
    params: { ...params, storeyPlans: [id] },
    plan3d: { ...plan3d, notes: Object.fromEntries(notes) },
    lastRooms: { storeys: [], spaces: [] },
  };
}
