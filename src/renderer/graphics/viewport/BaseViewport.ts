import { PerspectiveCamera, type Scene, Texture, Vector3 } from "three";
import { OrbitControls } from "three/addons/controls/OrbitControls.js";
import type { Point3 } from "../../../shared/bim/model";
import type { View } from "../../../shared/scene/frameProjection";
import type { SceneSetup } from "../../../shared/scene/setup";
import { disposeScene, withMergedParts } from "../frame/mergedScene";
import { CANCELLED, NO_SCENE, type PickResult, type ProjectedPoint } from "../frame/types";
import { fromV3, toV3 } from "../kit/axes";
import type { BuiltScene } from "../kit/types";
import { LAND_LAYER } from "../scene/openLand";
import { prepareForRealtime } from "../scene/prepareScene";
import { FirstPerson, walk } from "./firstPerson";
import { HeldKeys } from "./heldKeys";
import { lowestTurn } from "./lowestTurn";
import { firstHit, projectToPicture } from "./picking";

/** The lamps that are on are chosen anew when the eye has moved so far, metres. */
const LAMP_STEP = 0.5;

/** A scene, a camera that people move through it, and the loop that draws it. */
export abstract class BaseViewport {
  readonly canvas: HTMLCanvasElement;
  readonly camera = new PerspectiveCamera(50, 1, 0.05, 3000);
  readonly orbit: OrbitControls;
  /** While the user walks through the scene. */
  fps: FirstPerson | null = null;
  /** Disposed with the viewport, or when another one takes its place. */
  built: BuiltScene | null = null;
  /** The scene before it, until the new one is drawn: the shaders that both need go with the last who has them. */
  private former: BuiltScene | null = null;
  setup: SceneSetup | null = null;
  /** Anything but "realtime" keeps its own size. */
  mode: "realtime" | "pathtrace" | "sequence" = "realtime";
  /** Leaves the processor to whoever encodes a video. */
  paused = false;
  disposed = false;

  /** The camera has moved. */
  onCameraChange?: () => void;
  onFirstPersonChange?: (isWalking: boolean) => void;
  /** The graphics card has gone, with a sentence for the user, or is back. */
  onGraphicsChange?: (failure: string | null) => void;

  private readonly keys = new HeldKeys();
  private readonly litFrom = new Vector3();
  private isLitIndoors = false;
  private isUnderground = false;
  /** All that were shown. They outlive their scenes. */
  private readonly skies = new Set<Texture>();
  private raf = 0;
  private lastT = 0;
  /** Nothing is drawn again while nothing has changed. */
  private isStale = true;
  private size: PictureSize = { width: 1, height: 1, pixelRatio: 1 };
  private failure: string | null = null;

  constructor(canvas: HTMLCanvasElement) {
    this.canvas = canvas;
    this.camera.position.set(10, 5, 10);
    this.camera.layers.enable(LAND_LAYER);
    this.orbit = new OrbitControls(this.camera, canvas);
    this.orbit.enableDamping = true;
    this.orbit.dampingFactor = 0.08;
    this.orbit.addEventListener("change", () => {
      this.redraw();
      this.cameraMoved();
      this.onCameraChange?.();
    });
  }

  abstract stopPathTrace(): void;
  /** The viewport's own view of its scene, as the user sees it. */
  protected abstract drawScene(scene: Scene): void;
  protected abstract resizeBuffers(size: PictureSize): void;
  protected abstract tone(setup: SceneSetup): void;
  /** A new scene is in place. */
  protected abstract showScene(built: BuiltScene, setup: SceneSetup): void;
  /** Works at the running still in place of a realtime frame. */
  protected abstract trace(frameMs: number): void;
  protected abstract cameraMoved(): void;

  setBuilt(built: BuiltScene, setup: SceneSetup): void {
    this.stopPathTrace();
    this.disposeFormer();
    this.former = this.built;
    this.built = built;
    this.setup = setup;
    for (const sky of [built.scene.background, built.scene.environment])
      if (sky instanceof Texture) this.skies.add(sky);
    // Nothing moves in it, so no frame needs to look for what did.
    built.scene.updateMatrixWorld();
    built.scene.matrixWorldAutoUpdate = false;
    this.tone(setup);
    this.fitCanvas();
    this.showScene(built, setup);
    this.redraw();
  }

  applyToneMapping(setup: SceneSetup): void {
    if (this.built) this.setup = setup;
    this.tone(setup);
    this.redraw();
  }

  setCameraPreset({ position, target, fov }: View): void {
    // What is left of the user's last turn belongs to the old view.
    this.orbit.enableDamping = false;
    this.orbit.update();
    this.orbit.enableDamping = true;

    // Stored angles may be anything; outside these the picture is empty.
    this.camera.fov = Math.min(170, Math.max(1, fov));
    this.camera.updateProjectionMatrix();
    this.camera.position.copy(toV3(position));
    this.orbit.target.copy(toV3(target));
    this.beginTurning();
    this.cameraMoved();
    this.redraw();
  }

  getCameraPose(): View {
    return { position: fromV3(this.camera.position), target: fromV3(this.orbit.target), fov: this.camera.fov };
  }

  fitAll(): void {
    if (!this.built) return;
    const { center, radius } = this.built;
    const eye = center.clone().add(new Vector3(-1.2, 0.7, 1.2).multiplyScalar(radius));
    this.setCameraPreset({ position: fromV3(eye), target: fromV3(center), fov: this.camera.fov });
  }

  /** Follows the canvas. */
  resize(): void {
    if (this.mode !== "realtime") return;
    this.fitCanvas();
    // The browser tells a new size right before it paints, and the canvas is empty now.
    this.drawFrame();
  }

  enterFirstPerson(): void {
    if (this.fps || this.mode !== "realtime") return;
    this.orbit.enabled = false;
    const leave = () => this.exitFirstPerson();
    this.fps = new FirstPerson(this.camera, this.canvas, leave, () => this.redraw());
    this.onFirstPersonChange?.(true);
  }

  exitFirstPerson(): void {
    if (!this.fps) return;
    const { fps } = this;
    this.fps = null;
    fps.dispose();
    this.orbit.enabled = true;
    this.orbit.target.copy(this.camera.position).addScaledVector(this.camera.getWorldDirection(new Vector3()), 3);
    this.beginTurning();
    this.onFirstPersonChange?.(false);
  }

  stepFirstPerson(seconds: number): void {
    if (this.keys.codes.size === 0) return;
    this.camera.position.add(walk(this.camera.getWorldDirection(new Vector3()), this.keys.codes, seconds));
    this.redraw();
  }

  /** The element at a point of the canvas, in CSS pixels from its top left corner. */
  pick(x: number, y: number): PickResult | null {
    if (!this.built) return null;
    const { width, height } = this.canvas.getBoundingClientRect();
    // A picture of other proportions lies in the middle of the canvas.
    const scale = Math.min(width / this.size.width, height / this.size.height);
    const fromMiddle = (at: number, all: number, shown: number) => (2 * at - all) / (shown * scale);
    const right = fromMiddle(x, width, this.size.width);
    const up = -fromMiddle(y, height, this.size.height);
    return firstHit(this.built, this.camera, right, up);
  }

  projectPoints(points: readonly Readonly<Point3>[]): ProjectedPoint[] {
    return points.map((point) => projectToPicture(this.built, this.camera, point));
  }

  /** The canvas as it is: a PNG as a data URL. */
  snapshot(): string {
    return this.canvas.toDataURL("image/png");
  }

  dispose(): void {
    this.disposed = true;
    cancelAnimationFrame(this.raf);
    this.keys.dispose();
    this.stopPathTrace();
    this.exitFirstPerson();
    this.orbit.dispose();
    this.disposeFormer();
    if (this.built) disposeScene(this.built);
    this.built = null;
    // What is on the graphics card for this view would hold its renderer; another view puts its own there again.
    for (const sky of this.skies) sky.dispose();
  }

  protected start(): void {
    this.loop(0);
  }

  protected drawFrame(): void {
    const { built } = this;
    if (!built) return;
    const { position } = this.camera;
    // Right behind the front door, not half a metre on.
    const isElsewhere = () => built.isIndoors(position) !== this.isLitIndoors;
    if (position.distanceTo(this.litFrom) > LAMP_STEP || isElsewhere()) this.light(built);
    withMergedParts(built, () => this.drawScene(built.scene));
  }

  /** Shows lamps and glass as they look best from where the eye is. */
  protected light(built: BuiltScene): void {
    this.litFrom.copy(this.camera.position);
    this.isLitIndoors = built.isIndoors(this.litFrom);
    prepareForRealtime(built, this.litFrom);
  }

  protected redraw(): void {
    this.isStale = true;
  }

  /** Of the picture, whatever size the canvas has on the screen. */
  protected setSize(size: PictureSize): void {
    this.size = size;
    this.setAspect(size.width / size.height);
    this.resizeBuffers(size);
  }

  protected setAspect(aspect: number): void {
    this.camera.aspect = aspect;
    this.camera.updateProjectionMatrix();
  }

  /** What `draw` draws in this size, as a PNG; the view keeps its own. */
  protected drawnAt(width: number, height: number, draw: (built: BuiltScene) => void): string {
    this.check();
    if (!this.built) throw new Error(NO_SCENE);
    const { size } = this;
    try {
      this.setSize({ width, height, pixelRatio: 1 });
      draw(this.built);
      return this.snapshot();
    } finally {
      this.setSize(size);
      this.redraw();
    }
  }

  /** What is drawn without a graphics card would be black. */
  protected check(): void {
    if (this.disposed) throw new Error(CANCELLED);
    if (this.failure) throw new Error(this.failure);
  }

  protected graphicsChanged(failure: string | null): void {
    if (this.disposed) return;
    this.failure = failure;
    this.redraw();
    this.onGraphicsChange?.(failure);
  }

  /** Where the eye is now, nothing moves it; in a cellar it may stay below the ground. */
  private beginTurning(): void {
    const { position } = this.camera;
    this.isUnderground = this.built !== null && position.y < this.built.groundAt(position);
    this.orbit.maxPolarAngle = Math.PI;
    this.orbit.update();
  }

  private turn(): void {
    const { orbit, camera, built } = this;
    if (built && !this.isUnderground) {
      orbit.maxPolarAngle = lowestTurn(camera.position, orbit.target, built.groundAt(camera.position));
    }
    orbit.update();
  }

  private disposeFormer(): void {
    if (this.former) disposeScene(this.former);
    this.former = null;
  }

  private fitCanvas(): void {
    const { clientWidth, clientHeight } = this.canvas;
    const pixelRatio = Math.min(2, window.devicePixelRatio || 1);
    this.setSize({ width: clientWidth || 1, height: clientHeight || 1, pixelRatio });
  }

  private readonly loop = (time: number): void => {
    if (this.disposed) return;
    this.raf = requestAnimationFrame(this.loop);
    const frameMs = time - this.lastT;
    this.lastT = time;
    if (!this.built || this.mode === "sequence" || this.paused || this.failure) return;

    if (this.fps) this.stepFirstPerson(Math.min(0.1, frameMs / 1000));
    else this.turn();
    if (this.mode === "pathtrace") {
      this.trace(frameMs);
      return;
    }
    if (!this.isStale) return;
    this.isStale = false;
    this.drawFrame();
    this.disposeFormer();
  };
}

export interface PictureSize {
  width: number;
  height: number;
  /** Pixels of the canvas for each of them. */
  pixelRatio: number;
}
