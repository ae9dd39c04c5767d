import {
  type PointerEvent,
  type ReactNode,
  type Ref,
  useEffect,
  useImperativeHandle,
  useLayoutEffect,
  useRef,
  useState,
} from "react";
import type { Annotation } from "../../../shared/bim/annotation";
import type { BimModel } from "../../../shared/bim/model";
import type { BuildParams } from "../../../shared/bim/params";
import type { Camera } from "../../../shared/scene/camera";
import type { View } from "../../../shared/scene/frameProjection";
import type { SceneSetup } from "../../../shared/scene/setup";
import type { SurroundingsSheet } from "../../../shared/scene/surroundings";
import { Busy } from "../../components/Busy";
import { classes } from "../../components/classes";
import { useStore } from "../../store/store";
import type { PickResult } from "../frame/types";
import { useLibraryLists } from "../libraryLists";
import type { AnyViewport } from "../viewport/openViewport";
import { resolveEngine } from "./gpuEngine";
import { planPose, sceneKey } from "./sceneKey";
import { Settling } from "./settling";
import styles from "./Viewport3D.module.css";
import { type Viewport3DHandle, viewport3DHandle } from "./viewport3DHandle";

interface Viewport3DProps {
  bim: BimModel;
  setup: SceneSetup;
  params: BuildParams;
  /** In place of the project's own, like the next. */
  annotations?: readonly Annotation[];
  surroundings?: SurroundingsSheet | null;
  /** In place of the setup's own. One that no camera has, like "__fit__", shows the whole model at first. */
  activeCameraId?: string;
  /** The user has moved the camera. */
  onCameraMoved?(): void;
  /** CSS pixels. */
  minHeight?: number;
  /** What a click has hit. */
  onPick?(hit: PickResult): void;
  /** A click has hit nothing of the model. */
  onMiss?(): void;
  /** Shows that a click chooses something. */
  pickMode?: boolean;
  /** Laid over the picture. */
  children?: ReactNode;
  ref?: Ref<Viewport3DHandle>;
}

/** Edits that follow each other this closely make one new scene. */
const REBUILD_MS = 120;

/** So long an edit rests before the wait for the others is used to paint new patterns. */
const PAINT_MS = 40;

/** Farther than this a click was a drag, CSS pixels. */
const CLICK_REACH = 4;

/** The model in 3D, wherever the application shows it. */
export function Viewport3D(props: Viewport3DProps) {
  const { bim, setup, params, activeCameraId = setup.activeCameraId, minHeight = 420, ref } = props;
  const pinned = useStore(({ project }) => project.annotations);
  const known = useStore(({ project }) => project.ai.surroundings ?? null);
  const { annotations = pinned, surroundings = known } = props;
  const latest = useLatest({ ...props, annotations, surroundings, activeCameraId });

  const holder = useRef<HTMLDivElement>(null);
  const [viewport, setViewport] = useState<AnyViewport | null>(null);
  const [failure, setFailure] = useState<string | null>(null);
  const [isWalking, setWalking] = useState(false);
  /** The first scene is in the view. */
  const [isReady, setReady] = useState(false);
  /** WebGPU has failed on the way: the view goes on with WebGL, from where it was. */
  const [goesOnFrom, goOnFrom] = useState<View | null>(null);
  /** From the opening, or an edit, until the scene of it is there. */
  const [settling] = useState(() => new Settling());
  const shownModel = useRef<BimModel | null>(null);

  useEffect(() => {
    let isOpen = true;
    let close = () => {};
    settling.begin();

    async function open(element: HTMLElement): Promise<void> {
      const engine = goesOnFrom ? "webgl" : await resolveEngine();
      const { buildScene, closeViewport, extrasAtHand, openViewport } = await import("../engine");
      if (!isOpen) return;
      const fresh = await openViewport(element, engine, () => {
        const { bim, setup, params, annotations, surroundings } = latest.current;
        return buildScene(bim, setup, params, extrasAtHand(setup, annotations, surroundings));
      });
      if (!isOpen) return closeViewport(fresh);

      fresh.onCameraChange = () => latest.current.onCameraMoved?.();
      fresh.onFirstPersonChange = setWalking;
      fresh.onGraphicsChange = (lost) => {
        if (lost && fresh.engine === "webgpu") goOnFrom(fresh.getCameraPose());
        else setFailure(lost);
      };
      const sizes = new ResizeObserver(() => fresh.resize());
      sizes.observe(element);
      close = () => {
        sizes.disconnect();
        closeViewport(fresh);
      };
      setViewport(fresh);
    }
    open(holder.current!).catch((error: Error) => {
      if (!isOpen) return;
      settling.end();
      setFailure(error.message);
    });

    return () => {
      isOpen = false;
      close();
      settling.end();
      shownModel.current = null;
      setViewport(null);
      setReady(false);
      setWalking(false);
    };
  }, [goesOnFrom, latest, settling]);

  /** The last camera that was taken up: the user's own turning stays until another one is chosen. */
  const shown = useRef({ id: "", pose: "" });
  const takeUp = (camera: Camera) => {
    viewport?.setCameraPreset(camera);
    shown.current = { id: camera.id, pose: planPose(camera) };
  };

  const key = sceneKey(setup, params, annotations, surroundings);
  /** What was missing may be here now. */
  const libraryChanges = useLibraryLists(({ changes }) => changes);
  // biome-ignore lint/correctness/useExhaustiveDependencies: the model, the key and the library are the reason to build anew
  useEffect(() => {
    if (!viewport) return;
    let isDue = true;
    settling.begin();
    async function rebuild(viewport: AnyViewport): Promise<void> {
      const { buildScene, loadSceneExtras } = await import("../engine");
      const { setup, annotations, surroundings, bim } = latest.current;
      const extras = await loadSceneExtras(setup, annotations, surroundings, bim);
      if (!isDue) return;
      const now = latest.current;
      const isFirst = !viewport.built;
      viewport.setBuilt(buildScene(now.bim, now.setup, now.params, extras), now.setup);
      shownModel.current = now.bim;
      setFailure(null);
      setReady(true);
      if (!isFirst) return;
      const camera = now.setup.cameras.find(({ id }) => id === now.activeCameraId);
      if (goesOnFrom) viewport.setCameraPreset(goesOnFrom);
      else if (camera) takeUp(camera);
      else viewport.fitAll();
    }
    const painting = setTimeout(async () => {
      const { paintAhead } = await import("../engine");
      if (viewport.setup) paintAhead(viewport.setup, latest.current.setup);
    }, PAINT_MS);
    const timer = setTimeout(() => {
      rebuild(viewport)
        .catch((error: Error) => {
          if (isDue) setFailure(`Σφάλμα κατασκευής σκηνής: ${error.message}`);
        })
        .finally(() => {
          if (isDue) settling.end();
        });
    }, REBUILD_MS);
    return () => {
      isDue = false;
      clearTimeout(painting);
      clearTimeout(timer);
    };
  }, [viewport, bim, key, libraryChanges]);

  const { toneMapping, exposure } = setup;
  // Any other edit draws a new scene soon: the old one again would only hold it up.
  // biome-ignore lint/correctness/useExhaustiveDependencies: these two are all that it reads
  useEffect(() => viewport?.applyToneMapping(latest.current.setup), [viewport, toneMapping, exposure]);

  const quality = setup.realtime?.quality;
  useEffect(() => {
    if (viewport?.engine === "webgl" && quality) viewport.setQuality(quality);
  }, [viewport, quality]);

  useEffect(() => {
    const camera = setup.cameras.find(({ id }) => id === activeCameraId);
    if (!viewport?.built || !camera) return;
    if (shown.current.id !== camera.id || shown.current.pose !== planPose(camera)) takeUp(camera);
  });

  useImperativeHandle(ref, () =>
    viewport3DHandle(
      viewport,
      failure,
      () => latest.current,
      takeUp,
      settling,
      () => shownModel.current,
    ),
  );

  const press = useRef<PointerEvent | null>(null);
  const onRelease = (event: PointerEvent) => {
    const from = press.current;
    press.current = null;
    if (!from || !viewport || !props.onPick) return;
    if (Math.hypot(event.clientX - from.clientX, event.clientY - from.clientY) > CLICK_REACH) return;
    const { left, top } = viewport.canvas.getBoundingClientRect();
    const hit = viewport.pick(event.clientX - left, event.clientY - top);
    if (hit) props.onPick(hit);
    else props.onMiss?.();
  };

  return (
    <div className={styles.view} style={{ minHeight }}>
      <div
        ref={holder}
        className={classes(styles.canvas, props.pickMode && styles.picking)}
        onPointerDown={(event) => {
          press.current = event;
        }}
        onPointerUp={onRelease}
      />
      {!isReady && !failure && (
        <div className={styles.waiting}>
          <Busy>Ετοιμάζεται η προβολή 3D…</Busy>
        </div>
      )}
      {props.children}
      {isWalking && (
        <div className={styles.walking}>
          Πρώτο πρόσωπο: WASD κίνηση, ποντίκι στροφή, Shift τρέξιμο, Q/E κάτω/πάνω, Esc έξοδος
        </div>
      )}
      {viewport && <div className={styles.engine}>{viewport.engine === "webgpu" ? "WebGPU" : "WebGL"}</div>}
      {failure && (
        <div role="alert" className={styles.error}>
          {failure}
        </div>
      )}
    </div>
  );
}

/** For work that goes on after the render it began in. */
function useLatest<Value>(value: Value) {
  const latest = useRef(value);
  useLayoutEffect(() => {
    latest.current = value;
  });
  return latest;
}
