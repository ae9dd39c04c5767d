/*
 * Edits the one description of what surrounds the building: the character of the area and a list
 * of items with direction, kind, distance and height. Its content lives in
 * `project.ai.surroundings`, and the fields hold no copy of their own. Edits go through `change`,
 * which lays a patch over the sheet as it is in the store at that moment. The survey button
 * instead derives a sheet from the model and stores that in its place.
 */
import { DEFAULT_PARAMS } from "../../../shared/bim/params";
import { COMPASS_GR, COMPASS8 } from "../../../shared/scene/compass";
import { deriveSurroundings } from "../../../shared/scene/deriveSurroundings";
import {
  CONTEXT_KIND_GR,
  type ContextKind,
  emptySurroundings,
  type SurroundingItem,
  type SurroundingsSheet,
} from "../../../shared/scene/surroundings";
import { Button } from "../../components/Button";
import { Card } from "../../components/Card";
import { Select, TextField } from "../../components/controls";
import { Field } from "../../components/Field";
import { NumberField } from "../../components/NumberField";
import { store, useStore } from "../../store/store";
import styles from "./ConsistencyPanel.module.css";

/**
 * Pairs of value and label; `as const` keeps them as tuples with the direction's own type, so the
 * chosen value fits `edit`.
 */
const DIRECTIONS = COMPASS8.map((dir) => [dir, `${dir} · ${COMPASS_GR[dir]}`] as const);
const KINDS = Object.entries(CONTEXT_KIND_GR) as [ContextKind, string][];
/**
 * The kinds that get a field for height. Choosing another kind hides the field and leaves a stored
 * height as it is.
 */
const TALL: ReadonlySet<ContextKind> = new Set(["neighbour", "fence", "trees"]);
/**
 * A source without an entry, such as `user`, shows no label.
 */
const SOURCES: Partial<Record<SurroundingItem["source"], string>> = { survey: "τοπογραφικό", claude: "Claude" };

/**
 * Read when called and not when drawn, so that two edits in a row build on each other.
 */
const sheetNow = (): SurroundingsSheet => store().project.ai.surroundings ?? emptySurroundings();
/**
 * The patch replaces whole fields: `items` has to be the complete list, not the changed item.
 */
const change = (patch: Partial<SurroundingsSheet>) => store().setAi({ surroundings: { ...sheetNow(), ...patch } });

/** What lies around the building, the same behind every outside view and outside the windows. */
export function Surroundings() {
  const { neighbourhood, items } = useStore(({ project }) => project.ai.surroundings) ?? NONE;
  const hasModel = useStore(({ project }) => project.bim !== null);
  // Goes to the end, so the items before it keep their index, which serves as their key and as the
  // address for edits.
  const add = () => change({ items: [...items, { dir: "N", kind: "other", text: "", source: "user" }] });
  return (
    <Card
      className={styles.surroundings}
      title="Περιβάλλων χώρος (ίδιος σε όλες τις εξωτερικές θέες και έξω από τα παράθυρα)"
    >
      <div className={styles.buttons}>
        <Button
          small
          disabled={!hasModel}
          title="Δρόμοι, όρια οικοπέδου, δέντρα, κλίση εδάφους, γειτονικά περιγράμματα από το τοπογραφικό"
          onClick={fromSurvey}
        >
          ⌖ Από τοπογραφικό
        </Button>
        <Button small onClick={add}>
          + στοιχείο
        </Button>
      </div>
      <TextField
        value={neighbourhood}
        aria-label="Χαρακτήρας περιοχής"
        placeholder="Χαρακτήρας περιοχής (π.χ. «προάστιο με διώροφες μονοκατοικίες και πεύκα», «κυκλαδίτικος οικισμός»)"
        onChange={(event) => change({ neighbourhood: event.target.value })}
      />
      {items.map((item, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: they have no ids, and only the last place gets a new one
        <Item key={index} item={item} index={index} />
      ))}
      <p>
        Γειτονικά κτίρια (με απόσταση/ύψος), δέντρα και δρόμοι μπαίνουν και ως απλοί όγκοι στο 3D, ώστε η βάση και ο
        χάρτης βάθους να τα περιέχουν στη σωστή θέση· θάλασσα/βουνό/ορίζοντας περιγράφονται μόνο στο prompt, πάντα στη
        σωστή κατεύθυνση για κάθε κάμερα.
      </p>
    </Card>
  );
}

/**
 * One object for as long as the module lives, so `items` keeps its identity between renders of a
 * project without a sheet. It is shared, so it must not be changed in place.
 */
const NONE = emptySurroundings();

/**
 * The present surroundings go into the derivation, and its result takes their place. The count is
 * of the whole resulting list, and the sheet is stored even when that is empty.
 */
function fromSurvey(): void {
  const { project, setAi, toast } = store();
  const { bim, params, ai } = project;
  // The button is disabled without a model; this check also narrows the type for the call below.
  if (!bim) return;
  const surroundings = deriveSurroundings(bim, params ?? DEFAULT_PARAMS, ai.surroundings);
  setAi({ surroundings });
  const count = surroundings.items.length;
  toast(
    count > 0
      ? `Περιβάλλων χώρος: ${count} στοιχεία από το τοπογραφικό/οικόπεδο.`
      : "Δεν βρέθηκαν στοιχεία στο τοπογραφικό — πρόσθεσε χειροκίνητα ή ζήτα πρόταση από το Claude.",
  );
}

function Item({ item, index }: { item: SurroundingItem; index: number }) {
  const { dir, kind, text, distance, height, source } = item;
  // An edit makes the item the user's: correcting the distance of one from the survey removes its
  // «τοπογραφικό» label, and the sheet as a whole becomes `mixed`.
  const edit = (patch: Partial<SurroundingItem>) => {
    const items = sheetNow().items.map((one, i) => (i === index ? { ...one, ...patch, source: "user" as const } : one));
    change({ items, source: "mixed" });
  };
  // Later items move up: with the second of three gone, the third takes index 1.
  const remove = () => change({ items: sheetNow().items.filter((_, i) => i !== index) });
  return (
    <div className={styles.item}>
      <div className={styles.row}>
        <Select value={dir} options={DIRECTIONS} aria-label="Κατεύθυνση" onChange={(chosen) => edit({ dir: chosen })} />
        <Select value={kind} options={KINDS} aria-label="Είδος" onChange={(chosen) => edit({ kind: chosen })} />
        <Button small tone="quiet" aria-label="Αφαίρεση στοιχείου" onClick={remove}>
          ✕
        </Button>
      </div>
      <div className={styles.row}>
        <Metres label="απόστ." value={distance} onChange={(metres) => edit({ distance: metres })} />
        {TALL.has(kind) && <Metres label="ύψος" value={height} onChange={(metres) => edit({ height: metres })} />}
        <small>{SOURCES[source]}</small>
      </div>
      <TextField
        value={text}
        aria-label="Περιγραφή"
        placeholder="Περιγραφή (π.χ. διώροφη μονοκατοικία με κεραμοσκεπή, ελαιώνας, θέα στη θάλασσα)"
        onChange={(event) => edit({ text: event.target.value })}
      />
    </div>
  );
}

interface MetresProps {
  label: string;
  /**
   * `undefined` means not known, which differs from a distance of 0.
   */
  value: number | undefined;
  onChange(metres: number | undefined): void;
}

/**
 * An emptied field reports `undefined` and not 0, since 0 is within the allowed range and would be
 * kept as a real measure.
 */
const Metres = ({ label, value, onChange }: MetresProps) => (
  <Field inline label={label}>
    <span className={styles.metres}>
      <NumberField digits={4} min={0} value={value} onChange={onChange} empty={() => onChange(undefined)} /> m
    </span>
  </Field>
);
