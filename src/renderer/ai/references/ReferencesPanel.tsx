/*
 * Shows the project's references as a card: ways to add new ones on top, then a row for each,
 * where its label, target and switch are edited. References and model are read from the store, and
 * an edit in a row goes straight back to the store, so the rows keep no draft of their own. Adding
 * goes through `addPhotographs` or `addLink`, which write to the store themselves and only answer
 * how it went. The model is needed for its rooms, which `targetsIn` turns into choices for the
 * rows.
 */
import { memo, useMemo, useState } from "react";
import type { ProjectReference } from "../../../shared/project/project";
import { messageOf } from "../../../shared/text/messageOf";
import { Wheel } from "../../components/Busy";
import { Button } from "../../components/Button";
import { Card } from "../../components/Card";
import { classes } from "../../components/classes";
import { Check, Select, TextField } from "../../components/controls";
import { LinkButton } from "../../components/LinkButton";
import { Thumbnail } from "../../pictures/Thumbnail";
import { openLink } from "../../store/openLink";
import { store, useStore } from "../../store/store";
import { addLink } from "./addLink";
import { addPhotographs } from "./addPhotographs";
import styles from "./ReferencesPanel.module.css";
import { targetsIn } from "./targets";

/** Photographs and product pages that the AI images follow. `compact`: closed at first, among other things. */
export function ReferencesPanel({ compact = false }: { compact?: boolean }) {
  const references = useStore(({ project }) => project.references);
  const bim = useStore(({ project }) => project.bim);
  // The same array is handed on as long as the model is the same. A fresh one at each render would
  // make every memoised `Row` render again, even for a change to a single reference.
  const targets = useMemo(() => targetsIn(bim), [bim]);
  // `compact` sets only the first state; a later change of the prop neither opens nor closes the
  // card. Without `compact` there is no toggle, so the card stays open.
  const [isOpen, open] = useState(!compact);
  const enabled = references.filter((reference) => reference.enabled).length;
  return (
    <Card>
      <header className={styles.head}>
        <h2>📎 Αναφορές</h2>
        <small>
          {references.length > 0
            ? `${enabled}/${references.length} ενεργές`
            : "φωτογραφίες υλικών/επίπλων ή links προϊόντων"}
        </small>
        {compact && (
          <Button small tone="quiet" aria-label="Αναφορές" aria-expanded={isOpen} onClick={() => open(!isOpen)}>
            {isOpen ? "▴" : "▾"}
          </Button>
        )}
      </header>
      {isOpen && (
        <>
          <NewReferences />
          {references.length > 0 && (
            <ul className={styles.list}>
              {references.map((reference) => (
                <Row key={reference.id} reference={reference} targets={targets} />
              ))}
            </ul>
          )}
          <p className={styles.hint}>
            Το Claude «βλέπει» τις φωτογραφίες και τις μεταφράζει σε ακριβείς περιγραφές υλικών· η μηχανή εικόνας
            (OpenAI / IP-Adapter) τις λαμβάνει και ως εικόνες εισόδου. Για links κατεβαίνει τίτλος, περιγραφή και η
            κύρια εικόνα της σελίδας.
          </p>
        </>
      )}
    </Card>
  );
}

function NewReferences() {
  const [address, setAddress] = useState("");
  const [isFetching, setFetching] = useState(false);
  const typed = address.trim();
  const fetchPage = async () => {
    // The button is disabled in these cases, but Enter in the field isn't, so the test has to
    // stand here too. It keeps a second Enter from fetching the page twice.
    if (!typed || isFetching) return;
    setFetching(true);
    // The field is emptied only after a success; after a failure the address stays, to be
    // corrected or tried again.
    if (await addLink(typed)) setAddress("");
    setFetching(false);
  };
  return (
    <div className={styles.ways}>
      <Button title="Φωτογραφίες από τον υπολογιστή (jpg/png/webp) — σμικρύνονται αυτόματα" onClick={pick}>
        📷 Φωτογραφίες…
      </Button>
      <TextField
        value={address}
        placeholder="https://… σελίδα πλακιδίου, επίπλου, κουφώματος"
        aria-label="Διεύθυνση σελίδας προϊόντος"
        onChange={(event) => setAddress(event.target.value)}
        onKeyDown={(event) => {
          if (event.key === "Enter") fetchPage();
        }}
      />
      <Button disabled={isFetching || !typed} onClick={fetchPage}>
        {isFetching ? <Wheel /> : "🔗"} Link
      </Button>
    </div>
  );
}

async function pick(): Promise<void> {
  try {
    // Zero means that nothing was chosen or that the project is no longer the one it was, and
    // neither calls for a message.
    const count = await addPhotographs();
    if (count > 0) store().toast(`${count} φωτογραφία(ες) αναφοράς προστέθηκαν.`);
  } catch (error) {
    store().setError(messageOf(error));
  }
}

interface RowProps {
  reference: ProjectReference;
  targets: ReturnType<typeof targetsIn>;
}

/**
 * Stands for free text in the select. Choosing it replaces the target with this value, and the
 * text field that then appears takes the focus at once.
 */
const OWN_WORDS = "";

const Row = memo(({ reference, targets }: RowProps) => {
  const { id, label, target, enabled, dataUrl, url, description } = reference;
  // Sends only the fields that changed, under this reference's id, with each keystroke.
  const change = (patch: Partial<ProjectReference>) => store().updateReference(id, patch);
  // Compares whole ids: "floor" is offered and selected by name, while "floor lamp" is not and
  // shows as free text. A room key that the model no longer has falls to free text as well, with
  // the old key still readable in the field.
  const isOffered = targets.some(([offered]) => offered === target);
  // Who writes «floor lamp» passes an offered target on the way, and must not lose the field there.
  const [isWriting, setWriting] = useState(false);
  return (
    <li className={classes(styles.reference, !enabled && styles.off)}>
      {dataUrl ? <Thumbnail dataUrl={dataUrl} /> : <span className={styles.noPicture}>🔗</span>}
      <div className={styles.fields}>
        <div className={styles.row}>
          <TextField
            value={label}
            placeholder="Ετικέτα (π.χ. «Πλακάκι σαλονιού 60×60»)"
            aria-label="Ετικέτα"
            onChange={(event) => change({ label: event.target.value })}
          />
          <Button
            small
            tone="quiet"
            title="Αφαίρεση"
            aria-label={`Αφαίρεση: ${label}`}
            onClick={() => store().removeReference(id)}
          >
            ✕
          </Button>
        </div>
        <div className={styles.row}>
          <Select
            value={isOffered ? target : OWN_WORDS}
            options={[...targets, [OWN_WORDS, "(ελεύθερο κείμενο…)"]]}
            aria-label={`Εφαρμογή: ${label}`}
            onChange={(chosen) => change({ target: chosen })}
          />
          <Check checked={enabled} onChange={(on) => change({ enabled: on })}>
            ενεργή
          </Check>
        </div>
        {(!isOffered || isWriting) && (
          <TextField
            value={target}
            autoFocus={target === OWN_WORDS}
            placeholder="Πού εφαρμόζεται (π.χ. «τοίχος πίσω από τον καναπέ»)"
            aria-label="Πού εφαρμόζεται"
            onFocus={() => setWriting(true)}
            onBlur={() => setWriting(false)}
            onChange={(event) => change({ target: event.target.value })}
          />
        )}
        {url && (
          <LinkButton className={styles.address} title={description} onClick={() => openLink(url)}>
            {url}
          </LinkButton>
        )}
      </div>
    </li>
  );
});
