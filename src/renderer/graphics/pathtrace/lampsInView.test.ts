import { BoxGeometry, PointLight, Vector3 } from "three";
import { MeshBVH } from "three-mesh-bvh";
import { expect, it } from "vitest";
import { lampsThatReach } from "./lampsInView";

it("leaves out the lamps of other rooms", () => {
  // Rooms of 4 m in a row, with a wall between the first two.
  const wall = new MeshBVH(new BoxGeometry(0.1, 3, 4).translate(4, 1.5, 0));
  const lamps = [2, 6, 10, 14].map((x) => {
    const lamp = new PointLight();
    lamp.position.set(x, 2.5, 0);
    lamp.updateMatrixWorld();
    return lamp;
  });
  const reaching = (...places: number[]) =>
    lampsThatReach(
      lamps,
      places.map((x) => new Vector3(x, 0, 0)),
      wall,
    );
  expect(reaching(1, 3)).toEqual([lamps[0]]);
  expect(reaching(1, 7)).toEqual(lamps);
  expect(reaching()).toEqual([]);
});
