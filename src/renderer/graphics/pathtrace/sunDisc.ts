import { MathUtils, RectAreaLight } from "three";
import type { BuiltScene } from "../kit/types";

/**
 * Puts a far disc of light in the place of the scene's hard sun, as wide in the sky as this angle: it gives shadows
 * their soft edge. Answers how to take it away again.
 */
export function installSunDisc(built: BuiltScene, angularDeg: number): () => void {
  const { scene, sun } = built;
  const isUp = sun.intensity > 0;
  if (isUp && angularDeg <= 0) return () => {};
  const disc = isUp ? sunDisc(built, angularDeg) : null;
  if (disc) scene.add(disc);
  // Dark but there, it would still take a large part of the rays that look for light.
  sun.visible = false;
  return () => {
    disc?.removeFromParent();
    sun.visible = true;
  };
}

function sunDisc({ sun, center, radius }: BuiltScene, angularDeg: number): RectAreaLight {
  const distance = Math.max(400, 60 * radius);
  const slope = Math.tan(MathUtils.degToRad(angularDeg / 2));
  const size = 2 * distance * slope;
  // As much light on every surface as the hard sun gives.
  const light = new RectAreaLight(sun.color, sun.intensity / (Math.PI * slope ** 2), size, size);
  const disc = Object.assign(light, { isCircular: true });
  disc.name = "pt-sun-disc";
  disc.position.copy(sun.position).sub(sun.target.position).setLength(distance).add(center);
  disc.lookAt(center);
  return disc;
}
