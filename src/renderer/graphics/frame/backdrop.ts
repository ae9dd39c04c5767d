import { Color, type Scene } from "three";

/** The plain colour behind a 3D plan, if it has one. Toned like the scene it would not be the one that was chosen. */
export const backdropOf = ({ background }: Scene): Color | null => (background instanceof Color ? background : null);

/** Whoever draws so lays the backdrop in behind the finished picture. */
export function withoutBackdrop<Result>(scene: Scene, work: () => Result): Result {
  const { background } = scene;
  if (background instanceof Color) scene.background = null;
  try {
    return work();
  } finally {
    scene.background = background;
  }
}
