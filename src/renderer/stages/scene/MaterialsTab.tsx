/*
 * Edits what the building's parts are made of, with a row for each labelled slot and one for the
 * floor of each distinct room name. Both kinds of row draw through `MaterialRow` and send partial
 * changes to the scene in the store, while whole texture sets go through `applySet`. One library
 * dialog serves all the rows, and `wish` remembers which of them asked until it closes. A slot
 * picked in the view comes from the parent, and its row brings itself into sight.
 */
import { type ReactNode, useEffect, useRef, useState } from "react";
import type { BimModel } from "../../../shared/bim/model";
import type { TextureSet } from "../../../shared/channels/library";
import type { MaterialDef, MaterialSlot, Pattern } from "../../../shared/scene/material";
import type { SceneSetup } from "../../../shared/scene/setup";
import { ReferencesPanel } from "../../ai/references/ReferencesPanel";
import { Button } from "../../components/Button";
import { ColorField } from "../../components/ColorField";
import { classes } from "../../components/classes";
import { Select, TextField } from "../../components/controls";
import { NumberField } from "../../components/NumberField";
import { useLibraryLists } from "../../graphics/libraryLists";
import { MaterialLibraryDialog } from "../../library/MaterialLibraryDialog";
import {
  applySet,
  type MaterialTarget,
  PATTERNS,
  roomFloorOf,
  roomFloorPatch,
  SLOT_LABELS,
  slotPatch,
} from "../../scene/materialSlots";
import { useStore } from "../../store/store";
import { LibraryTools } from "./LibraryTools";
import styles from "./MaterialsTab.module.css";

interface MaterialsTabProps {
  setup: SceneSetup;
  bim: BimModel;
  /** Chosen by a click in the view. */
  picked: MaterialSlot | null;
}

/** What the material library is open for. */
interface Wish {
  /**
   * A slot's id, or `space:` followed by a room's name as `RoomRow` builds it.
   */
  target: MaterialTarget;
  label: string;
  /**
   * Taken when the dialog is opened, so it doesn't follow a later change of the material.
   */
  currentName: string;
}

export function MaterialsTab({ setup, bim, picked }: MaterialsTabProps) {
  // Floors are kept by room name, so spaces that share a name share one row and one floor. Two
  // spaces of one name would otherwise also give React the same key twice.
  const rooms = [...new Set(bim.spaces.map(({ name }) => name))];
  // Null while the library is closed. Setting it opens the dialog and at the same time settles
  // what a chosen set is applied to.
  const [wish, open] = useState<Wish | null>(null);
  // The general button above the rows calls this for `exteriorWall`, so a set taken that way lands
  // on the same slot as from that slot's own row.
  const openFor = (slot: MaterialSlot) =>
    open({ target: slot, label: SLOT_LABELS[slot], currentName: setup.materials[slot].name });
  return (
    <>
      <LibraryTools onOpen={() => openFor("exteriorWall")} />
      <section className={styles.materials}>
        <Heads>Στοιχείο · Υλικό</Heads>
        {(Object.keys(SLOT_LABELS) as MaterialSlot[]).map((slot) => (
          <SlotRow
            key={slot}
            slot={slot}
            material={setup.materials[slot]}
            picked={slot === picked}
            onLibrary={() => openFor(slot)}
          />
        ))}
      </section>
      <ReferencesPanel compact />
      {rooms.length > 0 && (
        <section className={styles.materials}>
          <Heads>Δάπεδο ανά χώρο</Heads>
          {rooms.map((room) => (
            <RoomRow key={room} room={room} setup={setup} onLibrary={open} />
          ))}
        </section>
      )}
      {wish && (
        <MaterialLibraryDialog
          targetLabel={wish.label}
          currentName={wish.currentName}
          onClose={() => open(null)}
          onApplied={(set) => applySet(wish.target, set)}
        />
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

interface SlotRowProps {
  slot: MaterialSlot;
  material: MaterialDef;
  picked: boolean;
  onLibrary(): void;
}

/** In the pattern lists, before the id of a texture set. */
const SET = "tex:";

/** A project may come from a machine that has more: what it wears stays in the list. */
function setOptions(sets: readonly TextureSet[] | null, { textureSet, name }: MaterialDef) {
  // The prefix keeps set ids apart from the pattern names in the same list: a set `x1` becomes
  // `tex:x1`, and `choose` cuts it back.
  const options = (sets ?? []).map((set) => [SET + set.id, `📷 ${set.name}`] as const);
  // Without an entry for the set in use, the list's value would match none of its options, so a
  // missing one is put in front.
  if (!textureSet || options.some(([value]) => value === SET + textureSet)) return options;
  // Only a list that has arrived can show that a set is missing. While `sets` is null the
  // material's plain name stands there without a warning.
  const label = sets ? `⚠ ${name} (${textureSet}) — λείπει εδώ: κατέβασέ το με το 📚` : `📷 ${name}`;
  return [[SET + textureSet, label] as const, ...options];
}

function SlotRow({ slot, material, picked, onLibrary }: SlotRowProps) {
  const sets = useLibraryLists((lists) => lists.sets);
  const textures = setOptions(sets, material);
  const label = SLOT_LABELS[slot];
  const change = (fields: Partial<MaterialDef>) => useStore.getState().patchScene(slotPatch(slot, fields));
  // The prefix decides the way: `tex:x1` is looked up as `x1` and applied as a whole set, anything
  // else is taken for a pattern and patched in.
  const choose = (chosen: string) => {
    // The texture has to go along with this choice, since the list below shows the set for as long
    // as `textureSet` is filled.
    if (!chosen.startsWith(SET)) return change({ pattern: chosen as Pattern, textureSet: undefined });
    const set = sets?.find(({ id }) => id === chosen.slice(SET.length));
    // A set that is listed only because the material wears it isn't found in `sets`, and choosing
    // it changes nothing.
    if (set) applySet(slot, set);
  };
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
          value={material.textureSet ? SET + material.textureSet : material.pattern}
          options={PATTERNS as readonly (readonly [string, string])[]}
          more={textures.length > 0 ? { label: "Υφές PBR (φάκελος / βιβλιοθήκη)", options: textures } : undefined}
          aria-label={`Μοτίβο: ${label}`}
          onChange={choose}
        />
      }
      libraryTitle="Βιβλιοθήκη υλικών για αυτό το στοιχείο"
      onLibrary={onLibrary}
    />
  );
}

/**
 * The empty value means that the room has no floor of its own; `choose` answers it by removing the
 * room's entry.
 */
const ROOM_PATTERNS: readonly (readonly [Pattern | "", string])[] = [["", "(γενικό)"], ...PATTERNS];

interface RoomRowProps {
  room: string;
  setup: SceneSetup;
  onLibrary(wish: Wish): void;
}

function RoomRow({ room, setup, onLibrary }: RoomRowProps) {
  // Missing while the room follows the general floor. The row then shows that floor's colour and
  // numbers, but "(γενικό)" as its pattern.
  const own = roomFloorOf(setup, room);
  // Setup and room go along with the fields, because at a room's first change there is no floor of
  // its own to alter yet.
  const change = (fields: Partial<MaterialDef>) => useStore.getState().patchScene(roomFloorPatch(setup, room, fields));
  const choose = (pattern: Pattern | "") => {
    if (!pattern) return removeRoomFloor(room);
    // The pattern's label becomes the material's name, so the row doesn't go on showing the name
    // of what lay there before.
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
      libraryTitle={`Βιβλιοθήκη υλικών για το δάπεδο «${room}»`}
      onLibrary={() =>
        onLibrary({
          target: `space:${room}`,
          label: `Δάπεδο ${room}`,
          currentName: (own ?? setup.materials.floor).name,
        })
      }
    />
  );
}

/**
 * Sets the whole scene, because the room's key has to be gone: a patch names what changes, and
 * leaving a key out of it removes nothing. Once the entry is gone the row falls back to the
 * general floor.
 */
function removeRoomFloor(room: string): void {
  const { project, setScene } = useStore.getState();
  if (!project.scene) return;
  // Copies all overrides but the room's, so the object held in the store isn't altered in place. A
  // room without an entry just yields an equal copy.
  const { [room]: _, ...spaceFloorOverrides } = project.scene.spaceFloorOverrides;
  setScene({ ...project.scene, spaceFloorOverrides });
}

/**
 * The name and the pattern differ between slots and rooms, so they come in as ready elements;
 * colour, roughness and scale are drawn here from `material`.
 */
interface MaterialRowProps {
  label: string;
  title?: string;
  material: MaterialDef;
  /**
   * Left out by `RoomRow`, as only slots can be picked in the view; it then counts as false.
   */
  picked?: boolean;
  name: ReactNode;
  pattern: ReactNode;
  libraryTitle: string;
  /**
   * Gets just the touched fields, and the caller knows whether they belong to a slot or to a
   * room's floor.
   */
  onChange(fields: Partial<MaterialDef>): void;
  onLibrary(): void;
}

function MaterialRow(props: MaterialRowProps) {
  const { label, title, material, picked = false, name, pattern, libraryTitle, onChange, onLibrary } = props;
  const row = useRef<HTMLDivElement>(null);
  // Also runs on mount, which matters when the pick itself has just opened this tab. Picking the
  // same slot again doesn't change `picked`, so a mounted row isn't scrolled a second time. With
  // `nearest` a row already in full sight stays where it is.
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
      <Button title={libraryTitle} aria-label={`Βιβλιοθήκη: ${label}`} onClick={onLibrary}>
        📚
      </Button>
    </div>
  );
}
