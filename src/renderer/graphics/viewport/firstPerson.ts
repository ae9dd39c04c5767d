import { type PerspectiveCamera, Vector3 } from "three";
import { PointerLockControls } from "three/addons/controls/PointerLockControls.js";

/** Walking through the scene: the mouse turns the head, keys move the feet. */
export class FirstPerson {
  private readonly controls: PointerLockControls;
  private readonly canvas: HTMLCanvasElement;
  private readonly leave: () => void;

  /** `leave` is called when the browser gives the mouse free, or never caught it; `turned` when the head has turned. */
  constructor(camera: PerspectiveCamera, canvas: HTMLCanvasElement, leave: () => void, turned: () => void) {
    this.canvas = canvas;
    this.leave = leave;
    this.controls = new PointerLockControls(camera, canvas);
    this.controls.addEventListener("unlock", leave);
    this.controls.addEventListener("change", turned);
    // Left on a button, the space bar would press it again.
    canvas.focus({ preventScroll: true });
    canvas.addEventListener("keydown", stayInPlace);
    // Right after Esc browsers refuse for a second. Not every one of them answers with a promise.
    Promise.resolve(canvas.requestPointerLock()).catch(leave);
  }

  dispose(): void {
    this.controls.removeEventListener("unlock", this.leave);
    this.controls.dispose();
    this.canvas.removeEventListener("keydown", stayInPlace);
    if (document.pointerLockElement === this.canvas) document.exitPointerLock();
  }
}

/** The arrows move the feet, not the page. */
function stayInPlace(event: KeyboardEvent): void {
  if (event.code.startsWith("Arrow")) event.preventDefault();
}

/** Metres a second. */
const WALKING = 1.8;
const RUNNING = 4.5;

const UP = new Vector3(0, 1, 0);

/** How far the eye moves while these keys are held; `view` is where it looks, engine space. */
export function walk(view: Readonly<Vector3>, keys: ReadonlySet<string>, seconds: number): Vector3 {
  const held = (...codes: string[]) => (codes.some((code) => keys.has(code)) ? 1 : 0);
  const metres = (held("ShiftLeft") ? RUNNING : WALKING) * seconds;
  const ahead = new Vector3(view.x, 0, view.z);
  // Who looks at their feet has no direction to walk in.
  if (ahead.length() < 1e-6) ahead.set(0, 0, 0);
  ahead.normalize();
  const right = ahead.clone().cross(UP);
  return new Vector3()
    .addScaledVector(ahead, held("KeyW", "ArrowUp") - held("KeyS", "ArrowDown"))
    .addScaledVector(right, held("KeyD", "ArrowRight") - held("KeyA", "ArrowLeft"))
    .addScaledVector(UP, held("KeyE") - held("KeyQ"))
    .multiplyScalar(metres);
}
