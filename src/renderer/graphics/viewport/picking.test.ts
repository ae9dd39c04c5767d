import {
  BackSide,
  FrontSide,
  Group,
  Mesh,
  MeshBasicMaterial,
  type Object3D,
  PerspectiveCamera,
  PlaneGeometry,
  type Side,
} from "three";
import { describe, expect, it } from "vitest";
import type { Point3 } from "../../../shared/bim/model";
import type { BuiltScene } from "../kit/types";
import { firstHit, projectToPicture } from "./picking";

/** 10 m before the middle of the drawing, at its height, looking north. */
const camera = new PerspectiveCamera(90, 1, 0.05, 3000);
camera.position.set(0, 0, 10);

function sceneOf(...parts: Object3D[]): BuiltScene {
  const root = new Group();
  root.rotation.x = -Math.PI / 2;
  for (const part of parts) root.add(part);
  root.updateMatrixWorld(true);
  return { root } as unknown as BuiltScene;
}

/** A panel of 6 × 6 m across the view, so far to the north. It faces the viewer. */
function panel(name: string, y: number, side: Side = FrontSide): Mesh {
  const mesh = new Mesh(new PlaneGeometry(6, 6), new MeshBasicMaterial({ side }));
  mesh.name = name;
  mesh.rotation.x = Math.PI / 2;
  mesh.position.y = y;
  return mesh;
}

function named<Part extends Object3D>(name: string, ...parts: Part[]): Group {
  const group = new Group();
  group.name = name;
  group.add(...parts);
  return group;
}

describe("a pick", () => {
  const wall = () => panel("wall:W1:ext", 2);
  const hidden = () => Object.assign(panel("slab:floor:S1", 0), { visible: false });
  it.each<[string, Object3D[], string | undefined]>([
    ["meets the nearest element", [wall(), panel("wall:W2:int", 1)], "wall:W2:int"],
    ["knows a part of an opening by its own name", [named("opening:O1:window", panel("glass:O1", 1))], "glass:O1"],
    ["knows an unnamed part by its group", [named("opening:O1:window", panel("", 1))], "opening:O1:window"],
    [
      "knows a library model by its piece of furniture",
      [named("furniture:sofa:F1", named("Sofa", panel("floor-2", 1)))],
      "furniture:sofa:F1",
    ],
    [
      "passes through pins, also through models in them",
      [named("annotation:A1", new Group().add(panel("car", 0))), wall()],
      "wall:W1:ext",
    ],
    ["passes through people and hidden meshes", [named("prop:person", panel("", 0)), hidden(), wall()], "wall:W1:ext"],
    ["passes through faces that are seen from behind only", [panel("ceiling-1", 1, BackSide), wall()], "wall:W1:ext"],
    ["meets nothing in the sky", [], undefined],
  ])("%s", (_, parts, name) => {
    expect(firstHit(sceneOf(...parts), camera, 0, 0)?.name).toBe(name);
  });

  it("tells the place in the drawing", () => {
    const hit = firstHit(sceneOf(wall()), camera, 0.1, 0.1);
    expect(hit?.point[0]).toBeCloseTo(1.2, 2);
    expect(hit?.point[1]).toBeCloseTo(2, 2);
    expect(hit?.point[2]).toBeCloseTo(1.2, 2);
    expect(hit?.distance).toBeCloseTo(Math.hypot(12, 1.2, 1.2), 2);
  });
});

describe("a projected point", () => {
  const scene = sceneOf(panel("wall:W1:ext", 0), named("annotation:A1", new Group().add(panel("car", -5))));
  it.each<[string, Point3, object]>([
    ["before a wall is seen", [0, -2, 0], { u: 50, v: 50, inFrame: true, occluded: false, distance: 8 }],
    ["half a metre behind it too", [0, 0.5, 0], { occluded: false }],
    ["farther behind it is hidden", [0, 1.5, 0], { occluded: true, distance: 11.5 }],
    ["lies where the picture shows it", [5, 0, 2.5], { u: 75, v: 37.5, inFrame: true }],
    ["behind the camera isn't in the picture", [0, -12, 0], { inFrame: false, occluded: false, distance: 2 }],
  ])("%s", (_, point, projected) => {
    expect(projectToPicture(scene, camera, point)).toMatchObject(projected);
  });
});
