/*
 * Lets a photographed sky take the place of the drawn one, from the library or from a file. The
 * path in the environment decides what is on show: with one come the sky's name, a button to
 * remove it and its settings, without one a button to free skies. Choosing, opening, removing and
 * turning a sky go through the shared light actions, while its intensity and the sun's link to it
 * are patched from here.
 */
import type { LibraryHdri } from "../../../shared/channels/library";
import type { EnvironmentSetup } from "../../../shared/scene/setup";
import { Button } from "../../components/Button";
import { Check, Select } from "../../components/controls";
import { Field } from "../../components/Field";
import { NumberField } from "../../components/NumberField";
import { Slider } from "../../components/Slider";
import { useAnswer } from "../../components/useAnswer";
import { HDRI_TIME_GR, openSkyFile, removeSky, takeLibrarySky, turnSky } from "../../scene/lightActions";
import { attempt } from "../../store/attempt";
import { useStore } from "../../store/store";
import styles from "./LightTab.module.css";

const openFreeSkies = () => attempt("Δωρεάν HDRI", () => window.tirva.app.openExternal("https://polyhaven.com/hdris"));

/** A photographed sky in place of the drawn one. */
export function SkyFields({ environment }: { environment: EnvironmentSetup | undefined }) {
  // The empty list stands in until the library has answered, and the choice of library skies
  // appears only once there are some. `NO_SKIES` is declared further down, which works because
  // this line runs after the whole module has loaded.
  const skies = useAnswer<readonly LibraryHdri[]>(() => window.tirva.library.hdris(), NO_SKIES);
  return (
    <section className={styles.section}>
      <h3 className={styles.label}>Περιβάλλον HDRI (equirectangular .hdr) — αντικαθιστά τον αναλυτικό ουρανό</h3>
      {skies.length > 0 && <LibrarySkies skies={skies} path={environment?.hdriPath} />}
      <div className={styles.checks}>
        <Button onClick={openSkyFile}>🌅 Άνοιγμα .hdr…</Button>
        {environment?.hdriPath ? (
          <>
            <SkyName key={environment.hdriPath} path={environment.hdriPath} name={environment.hdriName} />
            <Button tone="quiet" aria-label="Αφαίρεση HDRI" onClick={removeSky}>
              ✕
            </Button>
          </>
        ) : (
          <Button tone="quiet" onClick={openFreeSkies}>
            δωρεάν HDRI (Poly Haven)
          </Button>
        )}
      </div>
      {environment?.hdriPath && <SkySettings environment={environment} />}
    </section>
  );
}

/** The project may come from a machine that has more skies. */
function SkyName({ path, name }: { path: string; name: string | undefined }) {
  // The view beside it has loaded this engine, and mostly the sky.
  const isMissing = useAnswer(
    () => import("../../graphics/environment/hdri").then(async ({ ensureHdri }) => (await ensureHdri(path)) === null),
    false,
  );
  // Only a null from `ensureHdri` counts as missing, and until the answer is there no warning is
  // shown. The `key` in `SkyFields` mounts this anew for each path, so the answer for one sky
  // isn't carried over to the next.
  return (
    <span className={styles.sky}>
      {name}
      {isMissing && " — λείπει εδώ: φαίνεται ο αναλυτικός ουρανός"}
    </span>
  );
}

/**
 * Drawn only while there is a path. The angle goes to `turnSky` and not through `change`, unlike
 * the other two settings.
 */
function SkySettings({ environment: { intensity, rotationDeg, sunFromHdri } }: { environment: EnvironmentSetup }) {
  // Names just the touched field and relies on the store to keep the rest, above all the path of
  // the sky.
  const change = (changed: Partial<EnvironmentSetup>) => useStore.getState().patchScene({ environment: changed });
  return (
    <div className={styles.checks}>
      <Field inline label="ένταση">
        <Slider value={intensity} min={0.1} max={4} step={0.1} onChange={(value) => change({ intensity: value })} />
      </Field>
      <Field inline label="στροφή°">
        <NumberField digits={4} value={rotationDeg} step={5} onChange={turnSky} />
      </Field>
      <Check
        checked={sunFromHdri}
        title="Η διεύθυνση του ήλιου από το φωτεινότερο σημείο του HDRI"
        onChange={(follows) => change({ sunFromHdri: follows })}
      >
        ήλιος από HDRI
      </Check>
    </div>
  );
}

function LibrarySkies({ skies, path }: { skies: readonly LibraryHdri[]; path: string | null | undefined }) {
  // The empty id is the entry of the drawn sky, so it removes the photographed one. A sky without
  // a path isn't taken, and the scene stays as it is.
  const choose = (id: string) => {
    const sky = skies.find((one) => one.id === id);
    if (!id) removeSky();
    else if (sky?.path) takeLibrarySky(sky);
  };
  // A sky is known by its full path or else by its file name alone. Splitting at both kinds of
  // slash makes `D:\skies\noon.hdr` and `/skies/noon.hdr` both end in `noon.hdr`, so a project
  // from another system still finds its entry.
  return (
    <Select
      // The library may have moved since.
      value={skies.find((sky) => sky.path === path || sky.file === path?.split(/[\\/]/).at(-1))?.id ?? ""}
      options={[["", "αναλυτικός ουρανός (ημερομηνία/ώρα)"], ...skies.map((sky) => [sky.id, titleOf(sky)] as const)]}
      title="Ενσωματωμένοι ουρανοί HDRI (Poly Haven, CC0) — ο ήλιος ευθυγραμμίζεται αυτόματα με το φωτεινότερο σημείο"
      aria-label="Ουρανός"
      onChange={choose}
    />
  );
}

/**
 * Without `gr` the plain name is used, and without `time` nothing is added: a sky that has only
 * the name `noon` is listed as `noon`.
 */
const titleOf = ({ name, gr = name, time }: LibraryHdri): string => (time ? `${gr} — ${HDRI_TIME_GR[time]}` : gr);

/** Those of the material library on this machine. */
const NO_SKIES: readonly LibraryHdri[] = [];
