/*
 * Lists the comments of one image in a fold, lets them be written, removed or added, and sends
 * those with text off as a correction. The comments belong to the image and change through
 * `keepComments` and `addComment`, while the studio holds whether the fold is open and which
 * comment is being edited. The picture reads the same two studio values, so a pin pressed there
 * brings the focus to its row here. Enter in a row and the button at the foot both start the same
 * correction.
 */
import { useEffect, useRef, useState } from "react";
import type { AiImage, ImageComment } from "../../../shared/project/project";
import { AiButton } from "../../account/AiButton";
import { useHasKey } from "../../account/account";
import { pressAi } from "../../account/runAiAction";
import { Button } from "../../components/Button";
import { TextField } from "../../components/controls";
import styles from "./AiStage.module.css";
import { addComment, keepComments } from "./comments";
import { correctionCost } from "./costs";
import { correctImage } from "./imageFlow";
import { type Studio, useStudio } from "./studio";
import { useAsked } from "./useAsked";

/** What the user wants changed in an image, at places in it or as a whole. */
export function ImageCommentsPanel({ studio, image }: { studio: Studio; image: AiImage }) {
  // Kept in the studio because it also decides what a click on the picture does. Opening the fold
  // ends the comparison, since the two exclude each other; closing it leaves `isCompared` as it
  // was.
  const isOpen = useStudio(studio, (state) => state.isCommented);
  // The id of one comment or null. Focus in a row sets it and leaving the row clears it.
  const edited = useStudio(studio, (state) => state.editedComment);
  const hasKey = useHasKey();
  const asked = useAsked(image.cameraId);
  const { comments = [] } = image;
  // Blank comments stay in the list but don't count: of three comments with one empty, two are
  // sent and the button says "(2)".
  const ready = comments.filter(({ text }) => text.trim());
  // Shared by Enter and the button, so both send the comments as they were last drawn.
  const apply = () => correctImage(studio, image, ready);
  return (
    <details
      className={styles.fold}
      open={isOpen}
      onToggle={({ currentTarget: { open } }) =>
        studio.setState(({ isCompared }) => ({ isCommented: open, isCompared: isCompared && !open }))
      }
    >
      <summary>
        <h2>💬 Σχόλια πάνω σε αυτή την εικόνα</h2>
      </summary>
      <p className={styles.faint}>Κλικ στην εικόνα = δείκτης στο σημείο που θέλεις να αλλάξει · γράψε τι θέλεις εκεί</p>
      {comments.map((comment) => (
        <Row
          key={comment.id}
          comment={comment}
          isEdited={comment.id === edited}
          onVisit={(isThere) => studio.setState({ editedComment: isThere ? comment.id : null })}
          onChange={(text) =>
            keepComments(
              image,
              comments.map((one) => (one === comment ? { ...one, text } : one)),
            )
          }
          onRemove={() =>
            keepComments(
              image,
              comments.filter((one) => one !== comment),
            )
          }
          onEnter={() => {
            // Enter goes past the button, so what would hold it back is checked here: at least one
            // written comment, and a key.
            if (ready.length > 0 && hasKey) pressAi(apply);
          }}
        />
      ))}
      <General onAdd={(text) => addComment(studio, image, { text })} />
      <AiButton
        className={styles.go}
        icon="↻"
        disabled={ready.length === 0}
        title="Το Claude ξαναγράφει το prompt ως διόρθωση και η μηχανή εικόνας επεξεργάζεται ΑΥΤΗ την εικόνα κρατώντας όλα τα υπόλοιπα ίδια"
        withoutAccount="Χρειάζεται σύνδεση Trelvix"
        estimate={() => correctionCost(asked)}
        action={apply}
      >
        Διόρθωση της εικόνας με τα σχόλια ({ready.length})
      </AiButton>
      <p className={styles.faint}>
        Η διορθωμένη εικόνα παίρνει τη θέση αυτής στις αναφορές συνέπειας και ενημερώνει το δελτίο του χώρου· τα σχόλια
        μένουν αποθηκευμένα στην εικόνα.
      </p>
    </details>
  );
}

/**
 * The row holds no text itself: each keystroke goes up through `onChange` and comes back as a new
 * `comment`.
 */
interface RowProps {
  comment: ImageComment;
  isEdited: boolean;
  onVisit(isThere: boolean): void;
  onChange(text: string): void;
  onRemove(): void;
  onEnter(): void;
}

/**
 * A comment without `u` is about the whole image; `v` counts as 0 if it is missing, so the hint
 * can still be rounded.
 */
function Row({ comment: { n, text, u, v = 0 }, isEdited, onVisit, onChange, onRemove, onEnter }: RowProps) {
  const hint =
    u === undefined
      ? "Γενικό σχόλιο"
      : `Τι πρέπει να αλλάξει εδώ (${Math.round(u)} % / ${Math.round(v)} %); π.χ. «το κρεβάτι να είναι εδώ, 1.8 m», «πιο ανοιχτό ξύλο»`;
  const field = useRef<HTMLInputElement>(null);
  // Chosen on the picture, it is written at once.
  useEffect(() => {
    // Runs on mounting too, so a row that appears already chosen gets the focus. Focusing calls
    // `onVisit(true)`, which sets the same id again and so doesn't set off this effect a second
    // time.
    if (isEdited) field.current?.focus();
  }, [isEdited]);
  return (
    <div className={styles.comment}>
      <b data-general={u === undefined}>{n}</b>
      <TextField
        ref={field}
        value={text}
        placeholder={hint}
        aria-label={`Σχόλιο ${n}`}
        onFocus={() => onVisit(true)}
        onBlur={() => onVisit(false)}
        onChange={(event) => onChange(event.target.value)}
        onKeyDown={({ key }) => {
          if (key === "Enter") onEnter();
        }}
      />
      <Button small tone="quiet" title="Διαγραφή σχολίου" aria-label={`Διαγραφή σχολίου ${n}`} onClick={onRemove}>
        ✕
      </Button>
    </div>
  );
}

/**
 * The draft lives here until it is added; nothing reaches the image before that. It is passed on
 * without a place, which makes it a general comment.
 */
function General({ onAdd }: { onAdd(text: string): void }) {
  const [text, setText] = useState("");
  const add = () => {
    // Enter arrives here even while the button is disabled, so blank text has to be turned away
    // again.
    if (!text.trim()) return;
    onAdd(text.trim());
    setText("");
  };
  return (
    <div className={styles.comment}>
      <TextField
        value={text}
        placeholder="Γενικό σχόλιο για όλη την εικόνα (χωρίς σημείο) — Enter για προσθήκη"
        aria-label="Γενικό σχόλιο"
        onChange={(event) => setText(event.target.value)}
        onKeyDown={({ key }) => {
          if (key === "Enter") add();
        }}
      />
      <Button disabled={!text.trim()} onClick={add}>
        + σχόλιο
      </Button>
    </div>
  );
}
