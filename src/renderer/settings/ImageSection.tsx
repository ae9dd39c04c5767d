/*
 * Shows whether images can be made through the account, lets the user test it, and edits the image
 * model and quality. The settings belong to the owner: changes go up as patches through `onChange`
 * and come back as `settings`, while the test's progress and result are kept here. Quality is
 * reported as soon as it is chosen, the model only when its field loses the focus.
 */
import { useState } from "react";
import type { ImageSettings } from "../../shared/ai/images";
import type { TestResult } from "../../shared/channels/records";
import { messageOf } from "../../shared/text/messageOf";
import { Badge } from "../components/Badge";
import { Button } from "../components/Button";
import { TextField } from "../components/controls";
import { Choice, Line, Lines, Note } from "./Lines";
import { IMAGE_MODELS } from "./models";
import styles from "./Settings.module.css";

const QUALITIES = ["low", "medium", "high", "auto"].map((quality) => [quality, quality] as const);

interface ImageSectionProps {
  /** Null until they are known. */
  settings: ImageSettings | null;
  /**
   * A patch carries only what changed, so the owner has to merge it with the rest.
   */
  onChange(patch: Partial<Pick<ImageSettings, "openaiModel" | "openaiQuality">>): void;
}

export function ImageSection({ settings, onChange }: ImageSectionProps) {
  // Not cleared when a new test starts: the last result stays in view until the next one replaces
  // it.
  const [test, setTest] = useState<TestResult | null>(null);
  // Disables the button, so that a second test can't start while one is running.
  const [testing, setTesting] = useState(false);
  const run = async () => {
    setTesting(true);
    // A rejected call becomes a failed result. It is shown like one from the host, and the button
    // is still released afterwards.
    setTest(await window.tirva.image.test().catch((error) => ({ ok: false, message: messageOf(error) })));
    setTesting(false);
  };
  return (
    <>
      {settings && (
        <Lines>
          <div className={styles.line}>
            <Badge tone={settings.hasOpenaiKey ? "good" : "warn"}>
              {settings.hasOpenaiKey
                ? "εικόνες OpenAI μέσω λογαριασμού trelvix"
                : "συνδέσου με τον λογαριασμό trelvix για εικόνες"}
            </Badge>
            <Button small disabled={!settings.hasOpenaiKey || testing} onClick={run}>
              Έλεγχος
            </Button>
          </div>
          <ModelField
            key={settings.openaiModel}
            stored={settings.openaiModel}
            onLeave={(openaiModel) => onChange({ openaiModel })}
          />
          <Choice
            label="Ποιότητα"
            value={settings.openaiQuality}
            options={QUALITIES}
            onChange={(openaiQuality) => onChange({ openaiQuality })}
          />
        </Lines>
      )}
      {test && <p className={test.ok ? styles.good : styles.failed}>{test.message}</p>}
      <Note>
        Το Claude δεν παράγει εικόνες· γράφει το prompt και αξιολογεί. Η εικόνα παράγεται από το OpenAI Images API
        (gpt-image, image-to-image με τις εικόνες οδηγούς) <strong>μέσω του trelvix</strong> — χρέωση σε credits ανά
        εικόνα, χωρίς δικό σου key.
      </Note>
    </>
  );
}

/** Stored when the field is left: half a name is no model. */
function ModelField({ stored, onLeave }: { stored: string; onLeave(model: string): void }) {
  // `stored` is read only when the field is first built. The owner uses it as the field's key, so
  // another stored name builds a new field that starts from it.
  const [model, setModel] = useState(stored);
  return (
    <Line label="Μοντέλο εικόνας">
      <TextField
        value={model}
        list="image-models"
        onChange={(event) => setModel(event.target.value)}
        onBlur={() => {
          // Leaving an untouched field reports nothing.
          if (model === stored) return;
          // Emptied it goes back to the default, which may be what is stored.
          if (!model.trim()) setModel(stored);
          // An emptied field is reported as well, as the text that was typed. If the name that
          // comes back equals the old one, the key doesn't change and no new field is built, so
          // without the line above it would stay empty.
          onLeave(model);
        }}
      />
      <datalist id="image-models">
        {IMAGE_MODELS.map((name) => (
          <option key={name} value={name} />
        ))}
      </datalist>
    </Line>
  );
}
