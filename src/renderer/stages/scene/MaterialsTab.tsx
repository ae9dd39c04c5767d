import { type ReactNode, useEffect, useRef } from "react";
import type { BimModel } from "../../../shared/bim/model";
import type { MaterialDef, MaterialSlot, Pattern } from "../../../shared/scene/material";
import type { SceneSetup } from "../../../shared/scene/setup";
import { ColorField } from "../../components/ColorField";
import { classes } from "../../components/classes";
import { Select, TextField } from "../../components/controls";
import { NumberField } from "../../components/NumberField";
import { PATTERNS, roomFloorOf, roomFloorPatch, SLOT_LABELS } from "../../scene/materialSlots";
import { useStore } from "../../store/store";
import styles from "./MaterialsTab.module.css";

interface MaterialsTabProps {
  setup: SceneSetup;
  bim: BimModel;
  /** Chosen by a click in the view. */
  picked: MaterialSlot | null;
}

export function MaterialsTab({ setup, bim, picked }: MaterialsTabProps) {
  const rooms = [...new Set(bim.spaces.map(({ name }) => name))];
  return (
    <>
      <section className={styles.materials}>
        <Heads>Στοιχείο · Υλικό</Heads>
        {(Object.keys(SLOT_LABELS) as MaterialSlot[]).map((slot) => (
          <SlotRow key={slot} slot={slot} material={setup.materials[slot]} picked={slot === picked} />
        ))}
      </section>
      {rooms.length > 0 && (
        <section className={styles.materials}>
          <Heads>Δάπεδο ανά χώρο</Heads>
          {rooms.map((room) => (
            <RoomRow key={room} room={room} setup={setup} />
          ))}
        </section>
      )}
    </>
  );
}

const Heads = ({ children }: { children: string }) => (
  <header className={styles.heads}>
    <span>{children}</span>
    <span>Μοτίβο / υφή</span>
    <span title="Τραχύτητα">Τραχ.</span>
    <span title="Κλίμακα: μέτρα ανά επανάληψη">Κλίμ.</span>
  </header>
);

function SlotRow({ slot, material, picked }: { slot: MaterialSlot; material: MaterialDef; picked: boolean }) {
  const label = SLOT_LABELS[slot];
  const change = (fields: Partial<MaterialDef>) => useStore.getState().patchScene({ materials: { [slot]: fields } });
  return (
    <MaterialRow
      label={label}
      title={slot}
      material={material}
      picked={picked}
      onChange={change}
      name={
        <TextField
          value={material.name}
          title={material.name}
          aria-label={`Υλικό: ${label}`}
          onChange={(event) => change({ name: event.target.value })}
        />
      }
      pattern={
        <Select
          value={material.pattern}
          options={PATTERNS}
          aria-label={`Μοτίβο: ${label}`}
          onChange={(pattern) => change({ pattern, textureSet: undefined })}
        />
      }
    />
  );
}

const ROOM_PATTERNS: readonly (readonly [Pattern | "", string])[] = [["", "(γενικό)"], ...PATTERNS];

function RoomRow({ room, setup }: { room: string; setup: SceneSetup }) {
  const own = roomFloorOf(setup, room);
  const change = (fields: Partial<MaterialDef>) => useStore.getState().patchScene(roomFloorPatch(setup, room, fields));
  const choose = (pattern: Pattern | "") => {
    if (!pattern) return removeRoomFloor(room);
    const name = PATTERNS.find(([id]) => id === pattern)?.[1];
    // The general floor's texture would hide the pattern.
    change({ pattern, name, textureSet: undefined, library: undefined });
  };
  return (
    <MaterialRow
      label={room}
      material={own ?? setup.materials.floor}
      onChange={change}
      name={<span className={styles.name}>{own?.name ?? "(γενικό δάπεδο)"}</span>}
      pattern={
        <Select value={own?.pattern ?? ""} options={ROOM_PATTERNS} aria-label={`Μοτίβο: ${room}`} onChange={choose} />
      }
    />
  );
}

function removeRoomFloor(room: string): void {
  const { project, setScene } = useStore.getState();
  if (!project.scene) return;
  const { [room]: _, ...spaceFloorOverrides } = project.scene.spaceFloorOverrides;
  setScene({ ...project.scene, spaceFloorOverrides });
}

interface MaterialRowProps {
  label: string;
  title?: string;
  material: MaterialDef;
  picked?: boolean;
  name: ReactNode;
  pattern: ReactNode;
  onChange(fields: Partial<MaterialDef>): void;
}

function MaterialRow({ label, title, material, picked = false, name, pattern, onChange }: MaterialRowProps) {
  const row = useRef<HTMLDivElement>(null);
  useEffect(() => {
    if (picked) row.current?.scrollIntoView({ block: "nearest" });
  }, [picked]);
  return (
    <div ref={row} className={classes(styles.material, picked && styles.picked)}>
      <ColorField
        value={material.baseColor}
        aria-label={`Χρώμα: ${label}`}
        // Joints and grain follow the new colour.
        onChange={(baseColor) => onChange({ baseColor, accentColor: undefined })}
      />
      <div className={styles.words}>
        <span className={styles.label} title={title}>
          {label}
        </span>
        {name}
      </div>
      {pattern}
      <NumberField
        value={material.roughness}
        min={0}
        max={1}
        step={0.05}
        aria-label={`Τραχύτητα: ${label}`}
        onChange={(roughness) => onChange({ roughness })}
      />
      <NumberField
        value={material.patternScale}
        min={0.05}
        max={20}
        step={0.1}
        title="μέτρα ανά επανάληψη"
        aria-label={`Κλίμακα: ${label}`}
        onChange={(patternScale) => onChange({ patternScale })}
      />
    </div>
  );
}
