/*
 * Offers the choices for furniture, architectural detail, shutters and cornice. The values on show
 * are worked out from the setup, while a change sends just the touched field to the scene's
 * `detail`. The furniture look goes its own way, through `setFurnitureLook`. Its list of options
 * is built anew from the number of library models known.
 */
import type { DetailSettings, SceneSetup } from "../../../shared/scene/setup";
import { ColorField } from "../../components/ColorField";
import { Check, Select } from "../../components/controls";
import { Field } from "../../components/Field";
import { useAnswer } from "../../components/useAnswer";
import { detailSettings } from "../../graphics/details/settings";
import { knownModels, refreshModels } from "../../graphics/libraryLists";
import { type FurnitureLook, furnitureLookOf, setFurnitureLook } from "../../store/furnitureLook";
import { useStore } from "../../store/store";
import styles from "./LightTab.module.css";

/**
 * The first of each pair is the value handed to `change`, the second what the user reads. `as
 * const` keeps the values as literal types and not plain strings.
 */
const LEVELS = [
  ["rich", "Πλήρης (εσοχές, ποδιές, σοβατεπί, υδρορροές…)"],
  ["basic", "Βασική"],
] as const;

const SHUTTERS = [
  ["none", "χωρίς παντζούρια"],
  ["hinged", "παντζούρια ανοιχτά"],
  ["rolling", "κουτιά ρολών"],
] as const;

/** How furniture and facades are drawn. What the user hasn't changed shows as the style has it. */
export function DetailFields({ setup }: { setup: SceneSetup }) {
  // For reading only. Sending this whole object through `change` would store the style's values as
  // if the user had chosen them.
  const shown = detailSettings(setup);
  // Takes one field at a time and relies on the store to keep the others: `{ level: "basic" }`
  // says nothing of shutters, colour or cornice.
  const change = (detail: Partial<DetailSettings>) => useStore.getState().patchScene({ detail });
  const look = furnitureLookOf(setup);
  return (
    <section className={styles.section}>
      <Field
        label="Έπιπλα και αντικείμενα του μοντέλου"
        title="Ως όγκοι: απλά κουτιά στο μέγεθος κάθε αντικειμένου. Απλά σχήματα: τα σχηματικά έπιπλα της εφαρμογής. Μοντέλα: της βιβλιοθήκης, όπου υπάρχουν. Ένα αντικείμενο με δική του εμφάνιση την κρατά."
      >
        <Select value={look} options={useLooks()} onChange={setFurnitureLook} />
      </Field>
      <Field
        label="Αρχιτεκτονική λεπτομέρεια"
        title="Εσοχές κουφωμάτων, ποδιές, κατωκάσια, σοβατεπί, υδρορροές, κορνίζες"
      >
        <Select value={shown.level} options={LEVELS} onChange={(level) => change({ level })} />
      </Field>
      <div className={styles.checks}>
        <Select
          className={styles.shutters}
          value={shown.shutters}
          options={SHUTTERS}
          aria-label="Παντζούρια"
          onChange={(shutters) => change({ shutters })}
        />
        <Field inline label="χρώμα">
          <ColorField value={shown.shutterColor} onChange={(shutterColor) => change({ shutterColor })} />
        </Field>
        <Check checked={shown.cornice} onChange={(cornice) => change({ cornice })}>
          κορνίζα / περιθώρια
        </Check>
      </div>
    </section>
  );
}

/**
 * A hook, though it is called inside the JSX of `DetailFields`: that call has to run in each
 * render, so it can't move into a branch.
 */
function useLooks(): (readonly [FurnitureLook, string])[] {
  const { length } = useAnswer(refreshModels, knownModels);
  // The choice stays in the list with 0 models, and its label then says that simple shapes are
  // what the user gets.
  const state = length > 0 ? `${length} μοντέλα Poly Haven, CC0` : "δεν έχει κατέβει βιβλιοθήκη: απλά σχήματα";
  return [
    ["volumes", "Ως όγκοι (απλά κουτιά, τη μορφή τη διαλέγει το AI)"],
    ["plain", "Απλά σχήματα της εφαρμογής"],
    ["models", `Μοντέλα βιβλιοθήκης (${state})`],
  ];
}
