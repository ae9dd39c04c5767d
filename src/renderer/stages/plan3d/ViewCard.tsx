/*
 * Shows the 3D plan in a viewport and lets the user change its view, wall height, furniture and
 * colours. What is shown is read from the project in the store, and each control writes back
 * there, so the viewport follows by being drawn again. Until model, scene and parameters all
 * exist, a button that builds them stands in its place. While the card is mounted, it also lends
 * its viewport to the plan exports.
 */
import { useEffect, useRef } from "react";
import { round } from "../../../shared/geometry/vector";
import { DEFAULT_WALL_HEIGHT } from "../../../shared/plan3d/types";
import type { Plan3DSetup } from "../../../shared/scene/setup";
import { Button } from "../../components/Button";
import { Card } from "../../components/Card";
import { ColorField } from "../../components/ColorField";
import { Select } from "../../components/controls";
import { Field } from "../../components/Field";
import { Slider } from "../../components/Slider";
import { Tabs } from "../../components/Tabs";
import { Viewport3D } from "../../graphics/view/Viewport3D";
import type { Viewport3DHandle } from "../../graphics/view/viewport3DHandle";
import { setPlanViewport } from "../../plan3d/planExports";
import { FULL_WALL_HEIGHT, furnitureLookOf, setFurnitureLook, setWallHeight } from "../../plan3d/sheetActions";
import type { FurnitureLook } from "../../store/furnitureLook";
import { store, useStore } from "../../store/store";
import { PlanFiles } from "./PlanFiles";
import styles from "./Workspace.module.css";

/** The furnished floor as it will be in pictures and files, and how it is shown. */
export function ViewCard({ title }: { title: string }) {
  const bim = useStore(({ project }) => project.bim);
  const setup = useStore(({ project }) => project.scene);
  const params = useStore(({ project }) => project.params);
  const view = useRef<Viewport3DHandle>(null);
  useEffect(() => {
    // The exports get a function and not the handle itself, because the viewport may come only
    // later, once the model is built. Reading the ref at the time of the call gives the current
    // handle, or null.
    setPlanViewport(() => view.current);
    // When the card goes, the getter is taken back, so nothing keeps asking a viewport that is
    // gone.
    return () => setPlanViewport(null);
  }, []);
  // Handles a click on a view tab, both for a new view and for the one that is already active.
  const show = (id: string) => {
    // Whoever has turned the plan comes back to the view that is on already.
    const camera = setup?.cameras.find((camera) => camera.id === id);
    // Writing the same id to the store would change nothing there, so the camera is set on the
    // viewport directly. For another id the store is enough, as the setup with the new active
    // camera is passed down.
    if (id === setup?.activeCameraId && camera) view.current?.setCamera(camera);
    else store().patchScene({ activeCameraId: id });
  };
  // Only cameras whose id starts with "plan-" become tabs; the others of the scene are left out.
  // The tab drops the common start of the name, so "3D κάτοψη · Πάνω" reads "Πάνω".
  const views = setup?.cameras.filter(({ id }) => id.startsWith("plan-")) ?? [];
  return (
    <Card
      title="3D κάτοψη"
      className={styles.seen}
      aside={
        <Tabs
          aria-label="Θέα"
          tabs={views.map(({ id, name }) => [id, name.replace(/^3D κάτοψη · /, "")])}
          current={setup?.activeCameraId ?? ""}
          onChange={show}
        />
      }
    >
      <div className={styles.view}>
        {bim && setup && params ? (
          <Viewport3D ref={view} bim={bim} setup={setup} params={params} minHeight={0} />
        ) : (
          <Button tone="primary" onClick={build}>
            Κατασκευή 3D κάτοψης
          </Button>
        )}
      </div>
      <CutHeight />
      {setup && <Look plan={setup.plan3d} />}
      <PlanFiles title={title} />
    </Card>
  );
}

/**
 * The scene is asked for only after the model was rebuilt: if rebuildBim returns false,
 * ensureScene isn't called and the button stays.
 */
function build(): void {
  if (store().rebuildBim()) store().ensureScene();
}

/** One step of the slider beyond the full height the rooms get a ceiling. A hair less, and its end can't be reached. */
const WITH_CEILING = round(FULL_WALL_HEIGHT + 0.05, 2);

const CEILING =
  "Τοίχοι σε πλήρες ύψος και οροφή πάνω από τους χώρους, για εσωτερικές θέες. Από ψηλά η κάτοψη μένει ανοιχτή.";
const CUT =
  "Τέρμα δεξιά, ένα βήμα μετά το πλήρες ύψος: μπαίνει οροφή. Φαίνεται μόνο από μέσα (για εσωτερικές θέες): οι θέες από ψηλά μένουν ανοιχτές.";

/**
 * The slider, the reset button and the ceiling button all go through setWallHeight, so the ceiling
 * is asked for by a height, WITH_CEILING, and not by a flag of its own. Taking the ceiling off
 * asks for the full height, one step of 0.05 lower.
 */
function CutHeight() {
  const height = useStore(({ project }) => project.plan3d?.wallHeight ?? DEFAULT_WALL_HEIGHT);
  // The ceiling is stored apart from the height. While it is on, the slider is held at its far
  // end, whatever height is written beside it.
  const hasCeiling = useStore(({ project }) => project.plan3d?.ceiling ?? false);
  return (
    <div className={styles.line}>
      <span>
        Ύψος τοίχων <output>{height.toFixed(2)} m</output>
        {hasCeiling && " · με οροφή"}
      </span>
      <Slider
        aria-label="Ύψος τοίχων"
        title={CUT}
        min={0.2}
        max={WITH_CEILING}
        step={0.05}
        value={hasCeiling ? WITH_CEILING : height}
        onChange={setWallHeight}
      />
      <Button small onClick={() => setWallHeight(DEFAULT_WALL_HEIGHT)}>
        1,10
      </Button>
      <Button
        small
        on={hasCeiling}
        title={CEILING}
        onClick={() => setWallHeight(hasCeiling ? FULL_WALL_HEIGHT : WITH_CEILING)}
      >
        {hasCeiling ? "✓ Οροφή" : "+ Οροφή"}
      </Button>
    </div>
  );
}

const LOOKS: readonly (readonly [FurnitureLook, string])[] = [
  ["volumes", "ως όγκοι"],
  ["plain", "απλά έπιπλα"],
  ["models", "μοντέλα βιβλιοθήκης"],
];
const LOOKS_TITLE =
  "Πώς σχεδιάζονται τα έπιπλα στο 3D και στη βάση της εικόνας AI. Όγκοι: κάθε έπιπλο είναι ένα απλό κουτί στη θέση και στο μέγεθός του· το prompt λέει στο AI τι είναι το καθένα και το AI διαλέγει τη μορφή του. Απλά έπιπλα: τα σχηματικά έπιπλα της εφαρμογής. Μοντέλα βιβλιοθήκης: όπου υπάρχει μοντέλο του είδους. Ένα έπιπλο με δική του εμφάνιση (κλικ πάνω του στην κάτοψη) την κρατά.";

const CUTS: readonly (readonly [Plan3DSetup["cut"], string])[] = [
  ["dark", "σκούρα"],
  ["light", "ανοιχτή"],
  ["wall", "όπως ο τοίχος"],
];

/**
 * A scene that has no plan settings yet is shown with dark cuts; the default is stored only when
 * something is changed.
 */
function Look({ plan = { cut: "dark" } }: { plan?: Plan3DSetup }) {
  // The furniture look is worked out from the whole scene and has its own setter, unlike the cut
  // and the backdrop, which go through change.
  const look = useStore(({ project }) => furnitureLookOf(project.scene));
  // The patch is laid over the current settings because plan3d is handed over as one object. With
  // a light cut and a chosen backdrop, changing the cut to "wall" keeps the backdrop.
  const change = (patch: Partial<Plan3DSetup>) => store().patchScene({ plan3d: { ...plan, ...patch } });
  return (
    <div className={styles.line}>
      <Field inline label="Έπιπλα" title={LOOKS_TITLE}>
        <Select value={look} options={LOOKS} onChange={setFurnitureLook} />
      </Field>
      <Field inline label="Τομή τοίχων">
        <Select value={plan.cut} options={CUTS} onChange={(cut) => change({ cut })} />
      </Field>
      <Field inline label="Φόντο">
        <ColorField value={plan.backdrop ?? "#eef0f2"} onChange={(backdrop) => change({ backdrop })} />
      </Field>
    </div>
  );
}
