import { store } from "../store/store";

/** Paid, and not here yet. */
const expected = new Set<Promise<unknown>>();

/** When the window last stayed open for one. */
let heldAt = Number.NEGATIVE_INFINITY;

/** Whoever closes a window again so soon has read why it stayed. */
const MEANS_IT_MS = 20_000;

const EXPECTED =
  "Μια απάντηση του AI που χρεώνεται είναι ακόμη στον δρόμο: αν κλείσεις τώρα, χάνεται. Περίμενέ την, ή κλείσε ξανά το παράθυρο.";

export function expectAnswer(question: Promise<unknown>): void {
  expected.add(question);
  const came = () => {
    expected.delete(question);
    if (expected.size === 0 && store().ui.error === EXPECTED) store().setError(null);
  };
  question.then(came, came);
}

/** The window stays open once and says what would be lost. */
export function holdForAnswers(): () => void {
  const hold = (event: BeforeUnloadEvent) => {
    if (expected.size === 0 || Date.now() - heldAt < MEANS_IT_MS) return;
    heldAt = Date.now();
    event.preventDefault();
    store().setError(EXPECTED);
    // The shell would try again by itself, as after a save.
    window.tirva.app.stay().catch(() => {});
  };
  window.addEventListener("beforeunload", hold);
  return () => window.removeEventListener("beforeunload", hold);
}
