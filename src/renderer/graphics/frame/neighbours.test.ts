/*
 * Places two neighbours on either side of a building and one far off, then moves the eye about and
 * checks which of them stay visible.
 */
import { BoxGeometry, Group, Mesh, MeshBasicMaterial, Vector3 } from "three";
import { expect, it } from "vitest";
import { clearView, neighboursOf } from "./neighbours";

it("leaves a neighbour out where it would hide the building, and nowhere else", () => {
  const root = new Group();
  root.rotation.x = -Math.PI / 2;
  const mass = (name: string, x: number, y: number) => {
    const walls = new Mesh(new BoxGeometry(12, 9, 6), new MeshBasicMaterial());
    const roof = new Mesh(new BoxGeometry(12, 9, 0.25), new MeshBasicMaterial());
    for (const [part, z] of [[walls, 3] as const, [roof, 6] as const]) {
      part.position.set(x, y, z);
      part.name = `neighbour:${name}`;
      root.add(part);
    }
  };
  mass("south", 0, -20);
  mass("north", 0, 20);
  mass("far", 500, 0);
  root.updateMatrixWorld(true);
  const center = new Vector3(0, 1.5, 0);
  const { own, drawn } = neighboursOf({ root, center, radius: 15 });
  // The far one begins 494 away, beyond 3 × 15 = 45. The other two have walls and a roof each,
  // which makes four parts.
  expect([own.size, drawn.length]).toEqual([4, 2]);

  // Drawing space's y runs along the engine's -z.
  const seenFrom = (x: number, y: number, z: number) => {
    clearView(drawn, new Vector3(x, z, -y), center);
    return drawn.map((parts) => parts.map(({ visible }) => visible).join());
  };
  expect(seenFrom(0, -30, 1.7)).toEqual(["false,false", "true,true"]);
  // The eye stands inside the southern block, which spans 15.5 to 24.5 from the centre.
  expect(seenFrom(0, -20, 1.7)).toEqual(["false,false", "true,true"]);
  // The line of sight ends at 12, before the block begins.
  expect(seenFrom(0, -12, 1.7)).toEqual(["true,true", "true,true"]);
  // Where the line reaches the block it is already about 13.6 high, well above the roof at 6.125.
  expect(seenFrom(0, -30, 25)).toEqual(["true,true", "true,true"]);
});
