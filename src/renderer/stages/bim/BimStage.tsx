/*
 * Shows the BIM stage: its title with actions, the tabs over the model, and a side column with the
 * summary and the selected note. One `screen` state holds the tab, the tools and the notes'
 * storey; the panes receive it with `change`, which merges a patch into it, so a tool picked in
 * one pane is known to the others. The 3D pane stays mounted under every tab, while the other
 * panes mount when chosen. The model itself comes from the store, and until there is one a busy
 * notice stands in.
 */
import { useCallback, useState } from "react";
import { activeFloorOf } from "../../../shared/project/projectRecord";
import { AiButton } from "../../account/AiButton";
import { estimateAction } from "../../account/estimates";
import { runBimCheck } from "../../ai/bimCheck";
import { ObjectInspector } from "../../annotations/ObjectInspector";
import { buildModel } from "../../building/buildModel";
import { useFreshModel } from "../../building/useFreshModel";
import { Busy } from "../../components/Busy";
import { Button } from "../../components/Button";
import { Tabs } from "../../components/Tabs";
import { useEscape } from "../../components/useEscape";
import { rederive } from "../../models/rederive";
import { forgetRefusal } from "../../store/refusal";
import { store, useActiveFloor, useIsBusy, useStore } from "../../store/store";
import { StageTitle } from "../StageTitle";
import styles from "./BimStage.module.css";
import { ElementsTab } from "./ElementsTab";
import { FitButton, FitNote } from "./ElevationFit";
import { FixTab } from "./FixTab";
import { NotesTab } from "./NotesTab";
import { QuantitiesTab } from "./QuantitiesTab";
import { Summary } from "./Summary";
import { type BimScreen, firstScreen, type Tab } from "./screen";
import { useSelection } from "./useSelection";
import { View3dTab } from "./View3dTab";
import { Warnings } from "./Warnings";

/** The building model, in 3D, on the plan and in lists: looked through, corrected and furnished with notes. */
export function BimStage() {
  const bim = useStore(({ project }) => project.bim);
  const isDrawn = useStore(({ project }) => project.source === "dxf");
  const hasFloor = useStore(({ project }) => activeFloorOf(project) !== undefined);
  const noteCount = useStore(({ project }) => project.annotations.length);
  // Passed as a function, so the first room is looked up at the first render only; later models
  // don't reset the screen.
  const [screen, setScreen] = useState(() => firstScreen(storeyOfFirstRoom()));
  // Has no dependencies and merges into the latest state, so it keeps its identity and two patches
  // in a row don't overwrite each other.
  const change = useCallback((patch: Partial<BimScreen>) => {
    // Choosing a tab or tool drops the last refusal; selecting a note doesn't. "none" is a
    // non-empty string, so putting a tool away with Escape counts too.
    if (patch.tab || patch.tool || patch.tool3d) forgetRefusal();
    setScreen((old) => ({ ...old, ...patch }));
  }, []);
  const selection = useSelection(bim);
  useFreshModel();
  // Both callbacks are memoised, so the hook gets the same function at each render.
  useEscape(useCallback(() => change(NO_TOOL), [change]));
  // Has to stay below the hooks: React needs them called in the same order at each render, with or
  // without a model.
  if (!bim) return <Busy>Δημιουργία μοντέλου…</Busy>;

  const { tab, selectedNote } = screen;
  // The correction tab needs a floor plan. Its pane checks `hasFloor` again, because `tab` may
  // still say "fix" after the floor is gone.
  const tabs: (readonly [Tab, string])[] = [
    ["3d", "3D προεπισκόπηση"],
    ...(hasFloor ? [["fix", "Διόρθωση (κάτοψη)"] as const] : []),
    ["notes", `📌 Αντικείμενα & σημειώσεις${noteCount ? ` (${noteCount})` : ""}`],
    ["list", "Στοιχεία"],
    ["qty", "Ποσότητες"],
  ];
  // Its storey may be undone.
  const hasStorey = bim.storeys.some(({ index }) => index === screen.noteStorey);
  // Worked out while rendering and not written to the state. With `noteStorey` 2 and only storeys
  // 0 and 1 left, the first room's storey is shown, and if storey 2 returns, so does the choice.
  const shown = hasStorey ? screen : { ...screen, noteStorey: storeyOfFirstRoom() };
  // Carries the corrected `shown`, not the raw `screen`, so no pane is given a storey that the
  // model lacks.
  const own = { screen: shown, change, bim, selection };
  return (
    <>
      <StageTitle
        stage="bim"
        text={hasFloor ? <Introduction /> : IMPORTED}
        actions={<Actions isDrawn={isDrawn} onChange={change} />}
      >
        Μοντέλο BIM
      </StageTitle>
      <div className={styles.views}>
        <Tabs
          tabs={tabs}
          current={tab}
          aria-label="Προβολές του μοντέλου"
          onChange={(chosen) => change({ tab: chosen })}
        />
        {bim.warnings.length > 0 && <Warnings lines={bim.warnings} />}
      </div>
      <div className={styles.split}>
        <div className={styles.panes}>
          <View3dTab {...own} />
          {tab === "fix" && hasFloor && <FixTab {...own} />}
          {tab === "notes" && <NotesTab {...own} />}
          {tab === "list" && <ElementsTab {...own} />}
          {tab === "qty" && <QuantitiesTab bim={bim} />}
        </div>
        <aside className={styles.side}>
          {tab === "notes" && selectedNote && (
            <ObjectInspector key={selectedNote} id={selectedNote} onClose={() => change({ selectedNote: null })} />
          )}
          <FitNote />
          <Summary bim={bim} isDrawn={hasFloor} selection={selection} />
        </aside>
      </div>
    </>
  );
}

/** On a low window only what there is to do; all of it is in the tooltip. */
const Introduction = () => (
  <span title={`${READING} ${FIXING}`}>
    <span className={styles.reading}>{READING} </span>
    {FIXING}
  </span>
);

/**
 * Leaves out the tab and the selected note, so Escape puts the tools away without moving the user
 * elsewhere.
 */
const NO_TOOL: Partial<BimScreen> = { tool: "none", tool3d: "none", placing: false };

const READING =
  "Τοίχοι με πάχος από τις διπλές γραμμές (ή από τα πάχη που δήλωσες), ανοίγματα από blocks, τόξα ή διακοπές των γραμμών, χώροι από τα κλειστά περιγράμματα, κλίμακες, εξώστες, πλάκες, στέγη.";

const IMPORTED =
  "Όροφοι, τοίχοι με τα ανοίγματά τους, πλάκες και χώροι όπως τους έχει το αρχείο· ό,τι έχει άλλο σχήμα μένει ως γεωμετρία.";

const FIXING =
  "Στην καρτέλα «Διόρθωση» προσθέτεις/αφαιρείς ανοίγματα με κλικ στην κάτοψη ή ζητάς έλεγχο από το Claude.";

/**
 * Reads the store at the moment of the call and subscribes to nothing. Without a model or rooms it
 * gives 0.
 */
const storeyOfFirstRoom = (): number => store().project.bim?.spaces[0]?.storey ?? 0;

/**
 * `isDrawn` and `hasFloor` are separate conditions: the first picks between fitting and reading
 * the storeys anew, the second enables the check by the assistant, which compares the plan with
 * the model.
 */
function Actions({ isDrawn, onChange }: { isDrawn: boolean; onChange(patch: Partial<BimScreen>): void }) {
  const isBusy = useIsBusy();
  const hasFloor = useActiveFloor() !== undefined;
  const readAnew = async () => {
    // Awaited first, since the storeys may be numbered differently afterwards and the next line
    // has to read the new model.
    await rederive();
    onChange({ noteStorey: storeyOfFirstRoom() });
  };
  return (
    <>
      <AiButton
        icon="🔍"
        disabled={!hasFloor}
        title={
          hasFloor
            ? "Το Claude συγκρίνει την κάτοψη με το μοντέλο και διορθώνει"
            : "Διαθέσιμο μόνο για μοντέλα από κάτοψη DXF"
        }
        estimate={() => estimateAction("bimCheck")}
        action={runBimCheck}
      >
        Έλεγχος BIM από Claude
      </AiButton>
      {isDrawn && <FitButton />}
      <Button disabled={isBusy} onClick={() => void buildModel()}>
        ↻ Επανακατασκευή
      </Button>
      {!isDrawn && (
        <Button
          title="Ξαναβρίσκει τους ορόφους από τις στάθμες δαπέδου της γεωμετρίας (όχι από το συνολικό ύψος) και τους χώρους από την τομή — για μοντέλα που εισήχθησαν σε παλαιότερη έκδοση ή βγήκαν σε λάθος όροφο"
          disabled={isBusy}
          onClick={readAnew}
        >
          🏠 Όροφοι & χώροι από τη γεωμετρία
        </Button>
      )}
      <Button tone="primary" onClick={goToScene}>
        Σκηνή & υλικά →
      </Button>
    </>
  );
}

function goToScene(): void {
  // Marks this stage as done before moving on; nothing is awaited in between.
  store().completeStage("bim");
  store().setStage("scene");
}
