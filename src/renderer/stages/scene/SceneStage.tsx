/*
 * Lays out the scene stage, with the 3D view, its camera tools and the style brief on one side and
 * the tabs of settings on the other. The setup goes down as props, the children write to the
 * store, and the change returns in the next setup. The toolbar and the cameras tab share one
 * handle, so both act on the same view. With picking on, a click on the model is turned into a
 * material slot and leads to its row in the materials tab.
 */
import { useRef, useState } from "react";
import { DEFAULT_PARAMS } from "../../../shared/bim/params";
import type { MaterialSlot } from "../../../shared/scene/material";
import { ConsistencyPanel } from "../../ai/consistency/ConsistencyPanel";
import { useFreshModel } from "../../building/useFreshModel";
import { Button } from "../../components/Button";
import { classes } from "../../components/classes";
import { Tabs } from "../../components/Tabs";
import type { PickResult } from "../../graphics/frame/types";
import { Viewport3D } from "../../graphics/view/Viewport3D";
import type { Viewport3DHandle } from "../../graphics/view/viewport3DHandle";
import { SLOT_LABELS, slotFromPick } from "../../scene/materialSlots";
import { useSceneSetup } from "../../scene/useSceneSetup";
import { store, useStore } from "../../store/store";
import { StageTitle } from "../StageTitle";
import { ArtDirection } from "./ArtDirection";
import { CamerasTab } from "./CamerasTab";
import { CameraTools } from "./CameraTools";
import { LightTab } from "./LightTab";
import { MaterialsTab } from "./MaterialsTab";
import styles from "./SceneStage.module.css";

const TABS = [
  ["materials", "Υλικά"],
  ["light", "Φως & έκθεση"],
  ["cameras", "Κάμερες"],
  ["site", "🧭 Περιβάλλων χώρος"],
] as const;

/**
 * Follows from `TABS`, so an entry added there is a valid tab at once. Its content still needs a
 * line of its own in the panel below.
 */
type Tab = (typeof TABS)[number][0];

/** The model as it will be seen: materials, light and views. */
export function SceneStage() {
  const bim = useStore((state) => state.project.bim);
  const setup = useSceneSetup();
  const params = useStore((state) => state.project.params) ?? DEFAULT_PARAMS;
  // Null until the view is mounted, which waits for the model and the setup, so those who use the
  // handle have to check it.
  const view = useRef<Viewport3DHandle>(null);
  const [tab, setTab] = useState<Tab>("materials");
  const [picking, setPicking] = useState(false);
  // Kept here because the materials tab is mounted only while it is open: a pick made with the
  // light tab open has to outlast the switch. It also stays after picking is turned off.
  const [picked, setPicked] = useState<MaterialSlot | null>(null);

  // Has to stay above the early return, like the other hooks: React needs the same hooks in the
  // renders before and after the scene is ready.
  useFreshModel();
  if (!bim || !setup) return <p>Προετοιμασία σκηνής…</p>;

  // Reaches the view only while picking is on; otherwise the view gets no `onPick`.
  const pick = (hit: PickResult) => {
    // The slot that the hit carries comes first, and the name is looked at only when it has none.
    const slot = hit.slot ?? slotFromPick(hit.name);
    const { toast } = useStore.getState();
    // Without a slot the user is told why, and the open tab and the earlier pick stay as they
    // were.
    if (!slot) {
      toast("Το στοιχείο δεν έχει υλικό σκηνής (εισαγόμενη γεωμετρία ή placeholder).");
      return;
    }
    // The slot marks the row and the tab mounts it; both are needed, since the row scrolls into
    // sight only once it exists and is picked.
    setPicked(slot);
    setTab("materials");
    toast(`Υλικό: ${SLOT_LABELS[slot]} — επεξεργάσου το στη γραμμή που φωτίζεται.`);
  };
  return (
    <>
      <StageTitle
        stage="scene"
        text="Υλικά PBR, ήλιος/ουρανός, κάμερες. Περίγραψε το ύφος που θέλεις και άφησε το Claude να στήσει τη σκηνή (art director) — ή ρύθμισε τα πάντα χειροκίνητα."
        actions={
          <Button tone="primary" onClick={proceed}>
            Φωτορεαλισμός →
          </Button>
        }
      >
        Σκηνή & υλικά
      </StageTitle>
      <div className={classes(styles.columns, tab === "site" && styles.wide)}>
        <div className={styles.view}>
          <CameraTools setup={setup} view={view} picking={picking} onPicking={setPicking} />
          <Viewport3D
            ref={view}
            bim={bim}
            setup={setup}
            params={params}
            minHeight={240}
            pickMode={picking}
            onPick={picking ? pick : undefined}
            onMiss={tellMiss}
          />
          <ArtDirection setup={setup} />
        </div>
        <div className={styles.panel}>
          <Tabs tabs={TABS} current={tab} onChange={(chosen) => setTab(chosen)} aria-label="Ρυθμίσεις σκηνής" />
          <div role="tabpanel" className={styles.tab}>
            {tab === "materials" && <MaterialsTab setup={setup} bim={bim} picked={picked} />}
            {tab === "light" && <LightTab setup={setup} />}
            {tab === "cameras" && <CamerasTab setup={setup} view={view} />}
            {tab === "site" && <SiteTab cameraId={setup.activeCameraId} />}
          </div>
        </div>
      </div>
    </>
  );
}

/**
 * Gets the active camera's id, so choosing another camera in the toolbar changes the one that the
 * panel is given.
 */
const SiteTab = ({ cameraId }: { cameraId: string }) => (
  <>
    <p>
      Ό,τι υπάρχει γύρω από το κτίριο ανά προσανατολισμό (δρόμος, γείτονες, κήπος, δέντρα, θέα, όρια). Το ίδιο
      «γεωγραφικό» φόντο μπαίνει σε κάθε εξωτερική AI εικόνα — στη σωστή κατεύθυνση για κάθε κάμερα — αντί να
      επαναλαμβάνεται το ίδιο τοπίο σε αντικριστές θέες. Στοιχεία με απόσταση/ύψος μπαίνουν και ως όγκοι στο 3D.
    </p>
    <ConsistencyPanel cameraId={cameraId} />
  </>
);

/**
 * Answers a click that met nothing of the model, and adds how to turn the ground on only when it
 * isn't on already.
 */
function tellMiss(): void {
  // A project without a scene gives undefined here and is treated like one with the ground off.
  const hasGround = store().project.scene?.context.ground;
  const onLand = hasGround ? "" : " Το έδαφος γύρω του ανάβει από «Φως & έκθεση» → «Έδαφος».";
  store().toast(`Εκεί δεν υπάρχει στοιχείο του μοντέλου.${onLand}`);
}

/**
 * Marks this stage as complete and then moves on to `render`.
 */
function proceed(): void {
  const { completeStage, setStage } = useStore.getState();
  completeStage("scene");
  setStage("render");
}
