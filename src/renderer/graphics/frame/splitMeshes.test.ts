/*
 * Checks how a mesh of several materials is cut into pieces, and how the pieces take its place in
 * a tree and leave it again. Boxes serve as samples, since each of their six sides has its own
 * draw group.
 */
import { BoxGeometry, Group, Mesh, MeshBasicMaterial } from "three";
import { expect, it } from "vitest";
import { restoreSplitMeshes, splitMeshByGroups, splitMultiMaterialMeshes } from "./splitMeshes";

const materials = Array.from({ length: 6 }, () => new MeshBasicMaterial());

/** A box has a draw group of 6 corners for each of its sides. */
function box(name = "wall:W1:ext", geometry = new BoxGeometry()): Mesh {
  const mesh = new Mesh(geometry, materials);
  mesh.name = name;
  // Uneven and mirrored, so that a holder which didn't take over the scale would be noticed.
  mesh.scale.set(-1, 2, 3);
  mesh.castShadow = true;
  return mesh;
}

/**
 * A missing holder counts as no pieces.
 */
const pieces = (holder: Group | null) => (holder?.children ?? []) as Mesh<BoxGeometry>[];

it.each([
  ["indexed", new BoxGeometry()],
  ["plain", new BoxGeometry().toNonIndexed()],
])("gives each material its own piece of %s geometry", (_, geometry) => {
  const wall = box("wall:W1:ext", geometry as BoxGeometry);
  const holder = splitMeshByGroups(wall);
  expect(holder).toMatchObject({ name: "wall:W1:ext#pt", scale: wall.scale });
  expect(pieces(holder).map(({ name }) => name)).toEqual([0, 1, 2, 3, 4, 5].map((side) => `wall:W1:ext#${side}`));
  const [, second] = pieces(holder);
  expect(second).toMatchObject({ material: materials[1], castShadow: true, receiveShadow: false });
  // The very same attribute, not a copy: pieces differ only in their index.
  expect(second.geometry.attributes.position).toBe(geometry.attributes.position);
  // The second side is the group that starts at 6. Without an index its corners are simply the
  // vertices 6 to 11.
  const corners = geometry.index ? [...geometry.index.array].slice(6, 12) : [6, 7, 8, 9, 10, 11];
  expect([...second.geometry.index!.array]).toEqual(corners);
});

it("cuts groups at the end of the geometry and leaves out those without a material", () => {
  const wall = box();
  wall.geometry.clearGroups();
  wall.geometry.addGroup(0, 6, 9);
  wall.geometry.addGroup(24, Number.POSITIVE_INFINITY, 1);
  wall.geometry.addGroup(30, 600, 2);
  wall.geometry.addGroup(36, 6, 3);
  // Of 36 corners the endless group gets 36 - 24 = 12 and the one of 600 gets 36 - 30 = 6. The
  // first names a tenth material where there are six, and the last starts at the very end.
  expect(pieces(splitMeshByGroups(wall)).map(({ geometry }) => geometry.index?.count)).toEqual([12, 6]);
});

it("stands in for visible meshes until they are put back", () => {
  const root = new Group();
  const hidden = new Group();
  hidden.visible = false;
  hidden.add(box("hidden"));
  const wall = box();
  const plain = new Mesh(new BoxGeometry(), materials[0]);
  root.add(wall, plain, hidden);

  const splits = splitMultiMaterialMeshes(root);
  // The box in the hidden group is passed over though its own flag is visible, and the plain mesh
  // has nothing to split.
  expect(splits.map(({ original }) => original)).toEqual([wall]);
  expect(wall.visible).toBe(false);
  expect(root.children).toContain(splits[0].holder);
  // Putting back twice must do no harm.
  for (let times = 0; times < 2; times++) {
    restoreSplitMeshes(splits);
    expect(wall.visible).toBe(true);
    // The order is as before too, as the wall never left its place in the list.
    expect(root.children).toEqual([wall, plain, hidden]);
  }
});
