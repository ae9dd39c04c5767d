/*
 * Shows the satellite picture on a canvas with the building's footprint painted over it, and turns
 * pointer work there into new satellite settings. Pointer positions are first converted from
 * screen to picture pixels, so the results don't depend on how large the canvas is shown. A drag
 * rewrites the anchor, while two clicks and a typed distance rewrite the scale, both through
 * changeSatellite. Once the altered satellite comes back as a prop, the effect paints the overlay
 * again.
 */
import { type MouseEvent, type PointerEvent, useEffect, useMemo, useRef, useState } from "react";
import type { BimModel } from "../../shared/bim/model";
import { DEFAULT_PARAMS } from "../../shared/bim/params";
import { bboxCenter } from "../../shared/geometry/box";
import { add, type Point, sub } from "../../shared/geometry/vector";
import { analyseView } from "../../shared/scene/viewGeometry";
import { metersPerPixelFromTwoPoints, pixelToModel, type SatelliteImage } from "../../shared/site/satellite";
import { Button } from "../components/Button";
import { classes } from "../components/classes";
import { Field } from "../components/Field";
import { NumberField } from "../components/NumberField";
import { useStore } from "../store/store";
import { DistanceDialog } from "./DistanceDialog";
import { openSatellite } from "./openSatellite";
import styles from "./SiteContextPanel.module.css";
import { changeImagery, changeSatellite } from "./siteImagery";
import { type CameraMark, paintSiteOverlay } from "./siteOverlay";

interface AlignmentProps {
  satellite: SatelliteImage;
  bim: BimModel;
}

/** Pixels. */
const LARGEST = 900;

/** Drags the footprint onto the building in the picture, and gives the picture its scale. */
export function Alignment({ satellite, bim }: AlignmentProps) {
  // The fallback is a module constant, so its reference stays the same between renders; params is
  // a dependency of the painting effect.
  const params = useStore(({ project }) => project.params) ?? DEFAULT_PARAMS;
  const marks = useCameraMarks(bim, params.northAngleDeg);
  const picture = usePicture(satellite);
  const canvas = useRef<HTMLCanvasElement>(null);
  /** Null unless two points of a known distance are looked for. */
  const [clicked, setClicked] = useState<Point[] | null>(null);
  /** From the pointer to the anchor, pixels of the picture. */
  const [grip, setGrip] = useState<Point | null>(null);

  // The canvas is mounted only once the picture is decoded, because the component returns null
  // before that. With picture among the dependencies, the effect runs again at that moment and
  // finds the canvas. The size follows the displayed width: 400 px give 600, and from 600 px up
  // the cap of 900 holds.
  useEffect(() => {
    if (!canvas.current || !picture) return;
    // Its words have to be read in a narrow column, too.
    const maxSize = Math.min(LARGEST, Math.round(1.5 * canvas.current.clientWidth));
    paintSiteOverlay(canvas.current, picture, satellite, bim, params, { maxSize, cameraMarks: marks });
  }, [picture, satellite, bim, params, marks]);
  // This return has to stay below the hooks, which must run in the same order on every render.
  if (!picture) return null;

  const { width, height, metersPerPixel, upBearing, anchorPx, lat, lon } = satellite;
  // Scales the offset within the displayed canvas to picture pixels, each axis by itself: for a
  // picture 1280 wide shown at 640, a pointer 100 px from the left edge gives x = 200. It reads
  // currentTarget, so it must be called while the event is still being handled.
  const pixelAt = ({ clientX, clientY, currentTarget }: MouseEvent): Point => {
    const box = currentTarget.getBoundingClientRect();
    return [((clientX - box.left) * width) / box.width, ((clientY - box.top) * height) / box.height];
  };
  // A drag starts only with the main button and not while points are being picked, so a measuring
  // click can't shift the footprint.
  const press = (event: PointerEvent) => {
    if (event.button !== 0 || clicked) return;
    // Capture keeps the moves and the release coming to the canvas when the pointer leaves it.
    // Without it, a release outside would leave the grip set and the footprint would go on
    // following the pointer.
    event.currentTarget.setPointerCapture(event.pointerId);
    // Keeping the offset stops the anchor from jumping to the pointer: with the anchor at (500,
    // 400) and a press at (520, 430) the grip is (-20, -30), and each move adds that to the
    // pointer's position.
    setGrip(sub(anchorPx, pixelAt(event)));
  };
  const [x, y] = pixelToModel(satellite, [width / 2, height / 2], params.northAngleDeg);
  return (
    <div className={styles.alignment}>
      <div className={styles.line}>
        <span className={classes(styles.text, styles.grow)}>Ευθυγράμμιση: σύρε το αποτύπωμα πάνω στο κτίριο·</span>
        <Button small tone="danger" onClick={() => changeImagery({ satellite: null })}>
          ✕ αφαίρεση
        </Button>
      </div>
      <div className={styles.line}>
        <Field inline label="m/px">
          <NumberField
            // On its way to 0.1 it would be 0.
            store="leaving"
            digits={5}
            step={0.01}
            min={0.02}
            value={Number(metersPerPixel.toFixed(3))}
            onChange={(value) => changeSatellite({ metersPerPixel: Math.max(0.02, value || 0.3) })}
            empty={() => changeSatellite({ metersPerPixel: 0.3 })}
          />
        </Field>
        <Field
          inline
          label="πάνω ="
          title="Αζιμούθιο της πάνω πλευράς της εικόνας (0 = βοράς πάνω, όπως Google Maps / ορθοφωτογραφίες)"
        >
          <NumberField
            digits={4}
            value={upBearing}
            onChange={(value) => changeSatellite({ upBearing: value })}
            empty={() => changeSatellite({ upBearing: 0 })}
          />
        </Field>
        °
        <Button
          small
          on={clicked !== null}
          title="Κλικ σε δύο σημεία γνωστής απόστασης (π.χ. δύο γωνίες του οικοπέδου) και πληκτρολόγησε τα μέτρα"
          onClick={() => setClicked(clicked ? null : [])}
        >
          📏 {clicked ? `κλικ ${clicked.length === 0 ? 1 : 2}ο σημείο…` : "Κλίμακα από 2 σημεία"}
        </Button>
        <Button
          small
          title="Κτίριο στο κέντρο της εικόνας"
          onClick={() => changeSatellite({ anchorPx: [width / 2, height / 2], anchorModel: bboxCenter(bim.bbox) })}
        >
          ⟲ κέντρο
        </Button>
      </div>
      <div className={styles.overlay}>
        <canvas
          ref={canvas}
          aria-label="Δορυφορική εικόνα με το αποτύπωμα του κτιρίου"
          className={clicked ? styles.measuring : undefined}
          // Not on its press: the dialog after the second point would lose the focus to it.
          onClick={(event) => clicked && setClicked([...clicked, pixelAt(event)])}
          onPointerDown={press}
          onPointerMove={(event) => grip && changeSatellite({ anchorPx: add(pixelAt(event), grip) })}
          onPointerUp={() => setGrip(null)}
          onLostPointerCapture={() => setGrip(null)}
        />
        {clicked?.map(([px, py]) => (
          <i key={`${px} ${py}`} style={{ left: `${(100 * px) / width}%`, top: `${(100 * py) / height}%` }} />
        ))}
      </div>
      <p className={styles.faint}>
        Πορτοκαλί = αποτύπωμα κτιρίου, κυανό = όριο οικοπέδου (από τοπογραφικό), κουκκίδες = κάμερες. Κέντρο κτιρίου στο
        pixel ({anchorPx.map((value) => value.toFixed(0)).join(", ")}) · κάλυψη ≈ {(width * metersPerPixel).toFixed(0)}{" "}
        × {(height * metersPerPixel).toFixed(0)} m
        {lat !== undefined && lon !== undefined && ` · κέντρο εικόνας ${lat.toFixed(5)}, ${lon.toFixed(5)}`} · μοντέλο
        στο pixel-κέντρο: {x.toFixed(1)}, {y.toFixed(1)} m
      </p>
      {clicked?.length === 2 && (
        <DistanceDialog
          onClose={() => setClicked(null)}
          onAnswer={(metres) =>
            changeSatellite({ metersPerPixel: metersPerPixelFromTwoPoints(clicked[0], clicked[1], metres) })
          }
        />
      )}
    </div>
  );
}

/** The decoded image; null until it is there, and when it can't be read. */
function usePicture({ dataUrl }: SatelliteImage): HTMLImageElement | null {
  const [picture, setPicture] = useState<HTMLImageElement | null>(null);
  // Depends on dataUrl alone, so a drag, which changes the anchor with every move, doesn't decode
  // the image again.
  useEffect(() => {
    // Drops the answer for an image that was replaced, or whose component is gone, before it was
    // decoded; otherwise a slow earlier image could overwrite a later one. The previous picture
    // stays in the state until the new one settles, so the canvas doesn't vanish in between.
    let isLast = true;
    openSatellite({ dataUrl }).then(
      (opened) => isLast && setPicture(opened),
      () => isLast && setPicture(null),
    );
    return () => {
      isLast = false;
    };
  }, [dataUrl]);
  return picture;
}

/** Characters of a camera's name that have room beside it. */
const SHORT_NAME = 18;

/**
 * Aerial cameras get no mark. For the others the height is dropped, the bearing comes from
 * analysing the view with the current north angle, and the name is cut to fit.
 */
function useCameraMarks(bim: BimModel, northAngleDeg: number): CameraMark[] {
  const cameras = useStore(({ project }) => project.scene?.cameras);
  // The marks are a dependency of the painting effect, so a new array on every render would
  // repaint every time. The empty fallback sits inside the memo for the same reason.
  return useMemo(
    () =>
      (cameras ?? [])
        .filter(({ type }) => type !== "aerial")
        .map((camera) => ({
          position: [camera.position[0], camera.position[1]],
          bearing: analyseView(camera, bim, { northAngleDeg }).bearing,
          name: camera.name.slice(0, SHORT_NAME),
        })),
    [cameras, bim, northAngleDeg],
  );
}
