/*
 * Shows what kind of view a camera has and lets the user overrule it. The type and room come from
 * the camera and the model on each render; nothing is kept in local state. A choice goes back to
 * the store as camera semantics with the type locked, and the changed project renders the bar
 * anew. Models without rooms get a text field in addition to the list, and both end in the same
 * setter.
 */
import type { BimModel } from "../../shared/bim/model";
import { ROOM_FUNCTION_GR, roomFunctionOf } from "../../shared/bim/roomFunctions";
import { CAMERA_TYPE_GR } from "../../shared/scene/cameraSemantics";
import { Badge } from "../components/Badge";
import { Select, TextField } from "../components/controls";
import { store, useStore } from "../store/store";
import { cameraIn, effectiveCameraOf, roomInfoFor } from "./context/viewInfo";
import styles from "./ViewSemanticsBar.module.css";

const ICONS = { interior: "🛋", aerial: "🛩", exterior: "🏠" };

const TYPES = (["interior", "exterior", "aerial"] as const).map((type) => [type, CAMERA_TYPE_GR[type]] as const);

/** From here on the geometry speaks up against a type that the user has fixed. */
const SURE = 0.7;

/** What the AI takes a camera's view for, and the way to say what it really is. */
export function ViewSemanticsBar({ cameraId }: { cameraId: string }) {
  const project = useStore((state) => state.project);
  const camera = cameraIn(project, cameraId);
  const effective = effectiveCameraOf(cameraId, project);
  const { bim } = project;
  // The camera may have been deleted while its id is still passed in, and without a model there is
  // no geometry to classify against.
  if (!camera || !effective || !bim) return null;
  const { cam, corrected, classification } = effective;
  const { type, confidence, reason, storey } = classification;
  const room = roomInfoFor(cameraId, project);

  const setType = (chosen: keyof typeof CAMERA_TYPE_GR) => {
    store().setCameraSemantics(cameraId, { type: chosen, typeLocked: true });
    store().toast(`Η κάμερα «${camera.name}» ορίστηκε ως ${CAMERA_TYPE_GR[chosen]} (κλειδωμένο).`);
  };
  const setRoom = (name: string) => {
    // The empty name of the automatic entry is stored as undefined, so that the room follows from
    // the camera's position again. Interior is set and locked in either case, since only an
    // interior view shows a room.
    store().setCameraSemantics(cameraId, { room: name || undefined, type: "interior", typeLocked: true });
    store().toast(
      name ? `Η κάμερα «${camera.name}» δείχνει τον χώρο «${name}».` : "Ο χώρος θα προκύπτει από τη θέση της κάμερας.",
    );
  };
  // Compares with the stored type, not the effective one. A camera locked as exterior that the
  // geometry takes for interior with confidence 0.8 gets the warning; with 0.6 it gets none, and
  // neither does one that isn't locked.
  const isContradicted = !!camera.typeLocked && confidence >= SURE && type !== camera.type;
  return (
    <div
      className={styles.bar}
      data-type={cam.type}
      title={`Τύπος από τη γεωμετρία: ${CAMERA_TYPE_GR[type]} (${reason}, βεβαιότητα ${Math.round(confidence * 100)} %)`}
    >
      {ICONS[cam.type]} <strong>Θέα:</strong>
      <Select
        value={cam.type}
        options={TYPES}
        aria-label="Τύπος κάμερας"
        title="Τύπος κάμερας — όπως τον διαβάζει το prompt. Αλλαγή = κλείδωμα (η γεωμετρία δεν τον ξαναλλάζει)."
        onChange={setType}
      />
      {corrected && (
        <Badge
          tone="warn"
          title={`Η κάμερα ήταν αποθηκευμένη ως ${CAMERA_TYPE_GR[camera.type]}· διορθώθηκε αυτόματα: ${reason}`}
        >
          διορθώθηκε αυτόματα
        </Badge>
      )}
      {isContradicted && (
        <Badge
          tone="warn"
          title={`Η γεωμετρία λέει ${CAMERA_TYPE_GR[type]} (${reason}) αλλά ο τύπος είναι κλειδωμένος`}
        >
          ⚠ η γεωμετρία λέει {CAMERA_TYPE_GR[type]}
        </Badge>
      )}
      {room ? (
        <>
          <strong>· Χώρος:</strong>
          <Select
            value={bim.spaces.some(({ name }) => name === room.name) ? room.name : ""}
            options={roomsFor(bim, storey)}
            aria-label="Χώρος της κάμερας"
            title={`Πώς βρέθηκε: ${room.how}`}
            onChange={setRoom}
          />
          {bim.spaces.length === 0 && (
            <TypedRoom key={`${cameraId} ${camera.room}`} room={camera.room ?? ""} onChange={setRoom} />
          )}
          {room.area || bim.spaces.length === 0 ? (
            <small className={styles.facts}>
              = <b>{ROOM_FUNCTION_GR[roomFunctionOf(room.name)]}</b>
              {!!room.area && ` · ${room.area} m²`}
              {room.storeyName && ` · ${room.storeyName}`}{" "}
              <span>({bim.spaces.length === 0 ? "από το όνομα" : room.how})</span>
            </small>
          ) : (
            <Badge tone="bad">⚠ δεν βρέθηκε χώρος — διάλεξέ τον</Badge>
          )}
        </>
      ) : (
        <small className={styles.facts}>
          <span>{reason}</span>
        </small>
      )}
    </div>
  );
}

/** Those of the camera's storey first. A name that several have means the one where the camera stands. */
function roomsFor({ spaces, storeys }: BimModel, storey: number): (readonly [name: string, label: string])[] {
  // Keyed by name, because the name is all that the choice stores: rooms that share one must share
  // an entry. The empty key comes first and stays first, as a Map keeps the order of insertion;
  // the Select falls back to it when the room's name isn't in the model.
  const labels = new Map([["", "(αυτόματα από τη θέση)"]]);
  // toSorted copies, so the model's own array in the store keeps its order. The difference is 1
  // when only b is on the camera's storey, which puts b first; rooms that tie stay in the model's
  // order.
  for (const { name, area, storey: own } of spaces.toSorted(
    (a, b) => Number(b.storey === storey) - Number(a.storey === storey),
  )) {
    const floor = storeys.find(({ index }) => index === own)?.name ?? own;
    // With the camera on storey 0 and a WC of 4 m² there, the label is "WC · 4 m²". A second WC on
    // storey 0 changes it to the nearest one, and a WC on storey 1 is then passed over. This
    // relies on the sorting: a name first met on another storey can't turn up later on the
    // camera's own.
    if (!labels.has(name)) labels.set(name, own === storey ? `${name} · ${Math.round(area)} m²` : `${name} (${floor})`);
    else if (own === storey) labels.set(name, `${name} (ο κοντινότερος)`);
  }
  return [...labels];
}

/** For models without rooms. Its text counts when it is left. */
const TypedRoom = ({ room, onChange }: { room: string; onChange(name: string): void }) => (
  <TextField
    className={styles.typed}
    defaultValue={room}
    placeholder="όνομα χώρου (π.χ. ΥΠΝΟΔΩΜΑΤΙΟ)"
    title="Το μοντέλο δεν έχει χώρους· γράψε τι είναι ο χώρος για να το ξέρει το prompt"
    aria-label="Όνομα χώρου"
    onKeyDown={({ key, currentTarget }) => {
      // Leaving the field is the one way to commit, so Enter just leaves it.
      if (key === "Enter") currentTarget.blur();
    }}
    onBlur={({ target }) => {
      const typed = target.value.trim();
      // Passing through the field without a change must not report anything, as setRoom would lock
      // the camera as interior.
      if (typed !== room) onChange(typed);
    }}
  />
);
