import { Fragment, memo } from "react";
import type { BimModel, Space } from "../../../shared/bim/model";
import { isFromPlans, modelFacts } from "../../../shared/export/modelFacts";
import { Card } from "../../components/Card";
import styles from "./Summary.module.css";
import type { Selection } from "./useSelection";

interface SummaryProps {
  bim: BimModel;
  /** On a plan, where it can be corrected. */
  isDrawn: boolean;
  selection: Selection;
}

/** The building in figures, and its rooms. */
export const Summary = memo(({ bim, isDrawn, selection }: SummaryProps) => (
  <>
    <Card title="Σύνοψη" className={styles.card}>
      <dl className={styles.facts}>
        {modelFacts(bim).map(([label, value]) => (
          <div key={label}>
            <dt>{label}</dt>
            <dd>
              {value.split(" · ").map((piece, i) => (
                <Fragment key={piece}>
                  {i > 0 && " · "}
                  <span>{piece}</span>
                </Fragment>
              ))}
            </dd>
          </div>
        ))}
      </dl>
    </Card>
    <Card title="Χώροι ανά όροφο" className={styles.card}>
      {bim.spaces.length === 0 ? (
        <p className={styles.muted}>Δεν βρέθηκαν κλειστοί χώροι.</p>
      ) : (
        bim.storeys.map(({ index, name }) => (
          <Rooms
            key={index}
            storey={name}
            spaces={bim.spaces.filter((space) => space.storey === index)}
            selection={selection}
          />
        ))
      )}
    </Card>
    {isFromPlans(bim) && (
      <p className={styles.muted}>
        Ακρίβεια: αν ένα δωμάτιο λείπει, συνήθως υπάρχει κενό &gt; 3 cm στις γωνίες ή τοίχος σε λάθος layer.
        {isDrawn && " Αν ένα παράθυρο λείπει, πρόσθεσέ το από τη «Διόρθωση» ή ζήτα «Έλεγχο BIM από Claude»."}
      </p>
    )}
  </>
));

function Rooms({ storey, spaces, selection }: { storey: string; spaces: readonly Space[]; selection: Selection }) {
  return (
    <section className={styles.rooms}>
      <h3>{storey}</h3>
      {spaces.map(({ id, name, area }) => (
        <button key={id} type="button" aria-pressed={selection.body?.id === id} onClick={() => selection.select(id)}>
          <span>{name}</span>
          <span>{area.toFixed(2)} m²</span>
        </button>
      ))}
    </section>
  );
}
