import type { Scene } from "three";
import type { Annotation } from "../../../shared/bim/annotation";
import type { BimModel, Point3 } from "../../../shared/bim/model";
import { noteFoot } from "../../../shared/bim/noteFoot";
import type { BuildParams } from "../../../shared/bim/params";
import type { Engine } from "../../../shared/channels/records";
import type { Camera } from "../../../shared/scene/camera";
import type { View } from "../../../shared/scene/frameProjection";
import type { SceneSetup } from "../../../shared/scene/setup";
import type { SurroundingsSheet } from "../../../shared/scene/surroundings";
import {
  type GuidanceMaps,
  NO_SCENE,
  type OrthoSide,
  type PathTraceOptions,
  type PickResult,
  type ProjectedPoint,
  type SequenceOptions,
} from "../frame/types";
import type { AnyViewport } from "../viewport/openViewport";
import type { Settling } from "./settling";

/** What the screens ask of the 3D view that they show. */
export interface Viewport3DHandle {
  readonly viewport: AnyViewport | null;
  readonly engine: Engine | null;
  setCamera(camera: Camera): void;
  cameraPose(): View | null;
  /** No new scene is on its way: it would give a path trace up. */
  whenSettled(): Promise<void>;
  /** The model whose scene is in the view. A scene that failed leaves the one before it. */
  shownModel(): BimModel | null;
  // Pictures are PNG data URLs. Without a viewport their promises reject.
  pathTrace(options: PathTraceOptions): Promise<string>;
  captureRealtime(width: number, height: number): Promise<string>;
  captureMaps(width: number, height: number): Promise<GuidanceMaps>;
  captureOrtho(side: OrthoSide, width: number, height: number, northAngleDeg?: number): Promise<string>;
  /** The model under another setup, from where the user looks. */
  captureWithSetup(setup: SceneSetup, width: number, height: number): Promise<string>;
  renderSequence(views: readonly View[], options: SequenceOptions): Promise<void>;
  /** Gives the running path trace up. */
  stop(): void;
  /** Ends it with the samples that it has. */
  finish(): void;
  fitAll(): void;
  toggleFirstPerson(): void;
  sceneForExport(): Scene | null;
  /** CSS pixels from the top left corner. */
  pick(x: number, y: number): PickResult | null;
  /** While a video is encoded. */
  setPaused(paused: boolean): void;
  /** Why there is no viewport, when that is known. */
  unopened?: string | null;
  /** Where the pins of the project lie in the picture. */
  projectAnnotations(): ({ id: string } & ProjectedPoint)[];
}

/** What a 3D view shows. */
export interface SceneContent {
  bim: BimModel;
  setup: SceneSetup;
  params: BuildParams;
  annotations: readonly Annotation[];
  surroundings: SurroundingsSheet | null;
}

/** `latest` answers what is shown at that moment. */
export function viewport3DHandle(
  viewport: AnyViewport | null,
  unopened: string | null,
  latest: () => SceneContent,
  setCamera: (camera: Camera) => void,
  settling: Settling,
  shownModel: () => BimModel | null,
): Viewport3DHandle {
  const open = async (failure = "no viewport"): Promise<AnyViewport> => {
    if (!viewport) throw new Error(unopened ?? failure);
    return viewport;
  };
  return {
    viewport,
    unopened,
    engine: viewport?.engine ?? null,
    setCamera,
    whenSettled: () => settling.settled(),
    shownModel,
    cameraPose: () => viewport?.getCameraPose() ?? null,
    pathTrace: async (options) => (await open()).startPathTrace(options),
    captureRealtime: async (width, height) => (await open()).captureRealtime(width, height),
    captureMaps: async (width, height) => (await open()).captureMaps(width, height),
    captureOrtho: async (...view) => (await open()).captureOrtho(...view),
    async captureWithSetup(setup, width, height) {
      const opened = await open();
      const { buildScene, loadSceneExtras } = await import("../engine");
      const { bim, params, annotations, surroundings } = latest();
      const extras = await loadSceneExtras(setup, annotations, surroundings, bim);
      return opened.captureWithBuilt(buildScene(bim, setup, params, extras), setup, width, height);
    },
    renderSequence: async (views, options) => (await open(NO_SCENE)).renderSequence(views, options),
    stop: () => viewport?.stopPathTrace(),
    finish: () => viewport?.finishPathTrace(),
    fitAll: () => viewport?.fitAll(),
    toggleFirstPerson: () => (viewport?.fps ? viewport.exitFirstPerson() : viewport?.enterFirstPerson()),
    sceneForExport: () => viewport?.built?.scene ?? null,
    pick: (x, y) => viewport?.pick(x, y) ?? null,
    setPaused(paused) {
      if (viewport) viewport.paused = paused;
    },
    projectAnnotations() {
      if (!viewport?.built) return [];
      const { bim, annotations } = latest();
      const places = viewport.projectPoints(annotations.map((annotation) => pinOf(annotation, bim)));
      return annotations.map(({ id }, index) => ({ id, ...places[index] }));
    },
  };
}

/** An object is marked near its top, but not above the height of a person. */
function pinOf(note: Annotation, bim: BimModel): Point3 {
  const { position, placeholder, size } = note;
  return [...position, noteFoot(note, bim) + (placeholder ? 0.85 * Math.min(size.h, 2.2) : 0)];
}
