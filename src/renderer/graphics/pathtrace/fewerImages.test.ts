import { BoxGeometry, Mesh, MeshPhysicalMaterial, Texture } from "three";
import { expect, it } from "vitest";
import { withFewerImages } from "./fewerImages";

it("hands path tracers no more images than every graphics card holds, and gives the others back", () => {
  const geometry = new BoxGeometry();
  const parts = Array.from({ length: 150 }, () => {
    const [map, normalMap, aoMap] = [new Texture(), new Texture(), new Texture()];
    return new Mesh(geometry, new MeshPhysicalMaterial({ map, normalMap, aoMap }));
  });
  const images = () =>
    parts.flatMap(({ material }) => [material.map, material.normalMap, material.aoMap].filter(Boolean));
  const before = images();
  withFewerImages(parts, () => {
    expect(images()).toHaveLength(256);
    expect(parts.every(({ material }) => material.map)).toBe(true);
    expect(parts[0].material.normalMap).not.toBeNull();
  });
  expect(images()).toEqual(before);
});
