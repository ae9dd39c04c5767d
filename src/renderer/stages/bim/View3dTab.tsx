/*
 * Shows the model in 3D with a row of tools above it, and passes each pick to clickIn3d together
 * with the screen, the model and the selection. The chosen tool lives in the screen state, so the
 * buttons, the pick mode and the meaning of a click follow from one value. One viewport handle is
 * shared by the view tools and the outlines. While another tab is open, the scene is hidden but
 * stays mounted.
 */
import { memo, type RefObject, useMemo, useRef } from "react";
import type { BimModel } from "../../../shared/bim/model";
import { defaultParams } from "../../../shared/bim/params";
import { firstScene } from "../../../shared/project/firstScene";
import { activeFloorOf } from "../../../shared/project/projectRecord";
import { describePick } from "../../building/describePick";
import { bodyOfNote } from "../../building/elements";
import { Badge } from "../../components/Badge";
import { Button } from "../../components/Button";
import { classes } from "../../components/classes";
import { Viewport3D } from "../../graphics/view/Viewport3D";
import { ViewTools } from "../../graphics/view/ViewTools";
import type { Viewport3DHandle } from "../../graphics/view/viewport3DHandle";
import { useStore } from "../../store/store";
import styles from "./BimStage.module.css";
import { clickIn3d } from "./clickTools";
import { NoteRow, placeText } from "./NoteRow";
import { RoomNameField } from "./RoomNameField";
import { SelectionOutline } from "./SelectionOutline";
import type { BimScreen, TabProps } from "./screen";
import { canTurnOpenings } from "./tools";
import type { Selection } from "./useSelection";

interface View3dProps extends TabProps {
  bim: BimModel;
  selection: Selection;
}

/** Stays under the other tabs, so that coming back finds the camera where it was. */
export function View3dTab(props: View3dProps) {
  const { screen, change } = props;
  // Created here, above both users: Scene fills it through the viewport's ref, and ViewTools and
  // the outlines read it.
  const view = useRef<Viewport3DHandle>(null);
  // Only adds a class. Unmounting the pane instead would throw the viewport away, and the camera
  // with it.
  const isShown = screen.tab === "3d";
  return (
    <div className={classes(styles.pane, !isShown && styles.under)}>
      <div className={classes(styles.tools, styles.set)}>
        <ViewTools view={view} />
        <span className={styles.label}>Κλικ στο 3D:</span>
        <Tools3d screen={screen} change={change} />
      </div>
      <Scene {...props} view={view} />
    </div>
  );
}

function Tools3d({ screen: { tool3d, roomName }, change }: TabProps) {
  // Both selectors return a boolean, so this row renders again for a change of the project only
  // when an answer flips.
  const hasFloor = useStore(({ project }) => activeFloorOf(project) !== undefined);
  const canTurn = useStore(({ project }) => canTurnOpenings(project));
  // Removing needs an active floor and turning has its own test, so these two buttons come and go.
  // Picking, notes and naming are offered for every project.
  const tools: (readonly [BimScreen["tool3d"], string])[] = [
    ["none", "🖐 Επιλογή"],
    ["note", "📌 Σημείωση"],
    ...(hasFloor ? [["remove", "− Άνοιγμα"] as const] : []),
    ...(canTurn ? [["kind", "⇄ Παράθυρο ↔ Πόρτα"] as const] : []),
    ["rename", "Αa Όνομα χώρου"],
  ];
  return (
    <>
      {tools.map(([tool, label]) => (
        <Button small key={tool} on={tool === tool3d} onClick={() => change({ tool3d: tool })}>
          {label}
        </Button>
      ))}
      {tool3d === "rename" && <RoomNameField value={roomName} onChange={(name) => change({ roomName: name })} />}
    </>
  );
}

/** Under another tab it keeps what it shows: a correction on the plan needn't wait for a new scene. */
const Scene = memo(
  ({ screen, change, bim, selection, view }: View3dProps & { view: RefObject<Viewport3DHandle | null> }) => {
    // The fallback has to be one lasting object: a new one per render would make the memo of the
    // setup below run each time.
    const params = useStore(({ project }) => project.params) ?? DEFAULTS;
    const scene = useStore(({ project }) => project.scene);
    const furnitureLook = useStore(({ project }) => project.furnitureLook);
    // A stored scene wins as it is. Only without one is a first scene derived, and then again
    // whenever the model, the parameters or the furniture look change.
    const setup = useMemo(
      () => scene ?? firstScene(bim, { params, furnitureLook }),
      [scene, bim, params, furnitureLook],
    );
    const { tool3d, pick3d, noteStorey, selectedNote } = screen;
    // Undefined when no note is selected or the selected one has been deleted; then no outline of
    // a note is drawn. The selected element has its own outline, so both can show at once.
    const selected = useStore(({ project }) => project.annotations.find(({ id }) => id === selectedNote));
    const note = useMemo(() => selected && bodyOfNote(bim, selected), [bim, selected]);
    return (
      <Viewport3D
        ref={view}
        bim={bim}
        setup={setup}
        params={params}
        // No camera has this id: the whole model is shown at first.
        activeCameraId="__fit__"
        minHeight={240}
        pickMode={tool3d !== "none"}
        onPick={(hit) => clickIn3d(hit, { screen, change, bim, selection })}
      >
        <NoteRow screen={screen} change={change} storey={bim.storeys.find(({ index }) => index === noteStorey)?.name} />
        {isEmpty(bim) && <NoWalls />}
        {selection.body && <SelectionOutline view={view} body={selection.body} />}
        {note && <SelectionOutline view={view} body={note} />}
        {tool3d === "none" && pick3d && (
          <div className={styles.pick}>
            <Badge tone="accent" title={placeText(pick3d.point)}>
              {describePick(pick3d.name)} · {placeText(pick3d.point)}
            </Badge>
          </div>
        )}
      </Viewport3D>
    );
  },
  (_, next) => next.screen.tab !== "3d",
);

/**
 * An imported model may have no walls and yet have bodies to show, so both must be missing. An
 * absent list of imported bodies counts as an empty one.
 */
const isEmpty = ({ walls, imported }: BimModel) => walls.length === 0 && !imported?.length;

const NoWalls = () => (
  <div className={styles.empty}>
    <h2>Δεν βρέθηκαν τοίχοι</h2>
    <p>Διάλεξε στην ερμηνεία ποια layers του σχεδίου είναι τοίχοι, και έλεγξε τη μονάδα του.</p>
    <Button tone="primary" onClick={() => useStore.getState().setStage("interpret")}>
      Στην ερμηνεία
    </Button>
  </div>
);

/**
 * Made once for the module. Scene reads it only when it renders, by which time this line has run.
 */
const DEFAULTS = defaultParams();
