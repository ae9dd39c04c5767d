/*
 * Sends a wall of two materials and a mirrored box through the merge, then shoots rays at the
 * result from three sides. Each must meet the expected material at the expected distance, and the
 * source tree must come out unchanged.
 */
import { BoxGeometry, Group, Mesh, MeshBasicMaterial, Raycaster, Vector3 } from "three";
import { expect, it } from "vitest";
import { mergeParts } from "./mergeParts";

const [plaster, wood] = [new MeshBasicMaterial(), new MeshBasicMaterial()];

it("draws the same triangles with one mesh for each material", () => {
  const root = new Group();
  root.rotation.x = -Math.PI / 2;
  const wall = new Mesh(new BoxGeometry(4, 1, 2).toNonIndexed(), [plaster, plaster, wood, plaster, plaster, plaster]);
  const mirrored = new Mesh(new BoxGeometry(1, 1, 1), wood);
  mirrored.position.set(10, 0, 0);
  mirrored.scale.set(-2, 1, 1);
  root.add(wall, mirrored);
  // The merge reads world matrices and itself refreshes only those of split holders.
  root.updateMatrixWorld(true);

  const merged = mergeParts(root);
  // Plaster covers five sides of the wall, 5 × 6 = 30 corners; wood covers the sixth and the whole
  // mirrored box, 6 + 36 = 42.
  expect(merged.map(({ geometry }) => geometry.index?.count).sort()).toEqual([30, 42]);
  expect(root.children).toEqual([wall, mirrored]);

  // From outside each ray meets the front of a face, and its direction points back at the eye.
  const seen = (from: Vector3, towards: Vector3) => {
    const [hit] = new Raycaster(from, towards).intersectObjects(merged);
    const material = (hit?.object as Mesh | undefined)?.material;
    return hit && { distance: hit.distance, isWood: material === wood, facing: hit.normal?.dot(towards) };
  };
  expect(seen(new Vector3(-10, 0, 0), new Vector3(1, 0, 0))).toMatchObject({ distance: 8, isWood: false });
  // Up in the drawing's plane lies away from the viewer.
  expect(seen(new Vector3(0, 0, -10), new Vector3(0, 0, 1))).toMatchObject({ distance: 9.5, isWood: true });
  const mirror = seen(new Vector3(20, 0, 0), new Vector3(-1, 0, 0));
  // The box spans x 9 to 11, so 20 - 11 = 9. Without swapped corners the near face would be culled
  // and the ray would end at the far one, 11 away.
  expect(mirror).toMatchObject({ distance: 9, isWood: true });
  expect(mirror?.facing).toBeCloseTo(-1);
});
