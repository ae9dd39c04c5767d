/*
 * Logs in by e-mail in two steps within one form. `sendCode` has a code sent to the address,
 * `codeSent` then brings up the code's field, and the next submit runs `logIn`. Both steps go
 * through `run`, which keeps `busy` and turns the outcome, be it a sentence or an error, into the
 * message under the form. A folded part at the end lets the user enter another server address,
 * which is stored as it is typed.
 */
import { type FormEvent, useEffect, useRef, useState } from "react";
import { DEFAULT_API_BASE } from "../../shared/makerSite";
import { messageOf } from "../../shared/text/messageOf";
import { Wheel } from "../components/Busy";
import { Button } from "../components/Button";
import { TextField } from "../components/controls";
import { LinkButton } from "../components/LinkButton";
import { openLink } from "../store/openLink";
import { Note } from "./Lines";
import { putPreference, usePreferences } from "./preferences";
import styles from "./Settings.module.css";

const EMAIL = /^\S+@\S+\.\S+$/;
/**
 * The field cuts the code off at this many digits, and the login is possible only with exactly as
 * many.
 */
const CODE_LENGTH = 6;
/** Words by which the host's sentences tell of a failure. */
const BAD_NEWS = /σφάλμα|λάθος|απέτυχε|έληξε|δεν /i;

const openPrices = () => openLink(window.tirva.app.trelvixLink("credits", "settings-login"));

/** An e-mail address, then the code that was sent to it. */
export function LoginForm({ onLoggedIn }: { onLoggedIn(): Promise<void> }) {
  const [email, setEmail] = useState("");
  const [code, setCode] = useState("");
  const [codeSent, setCodeSent] = useState(false);
  const [busy, setBusy] = useState(false);
  const [news, setNews] = useState<{ text: string; isBad: boolean } | null>(null);
  const emailField = useRef<HTMLInputElement>(null);
  // The button that led back to it, or to this form, is gone.
  useEffect(() => {
    // Only when nothing holds the focus, which falls back to the body when the focused button is
    // removed. A focus that lies elsewhere is left there.
    if (!codeSent && document.activeElement === document.body) emailField.current?.focus();
  }, [codeSent]);

  // Errors of `work` end up as a message, so the promise doesn't reject and `submit` may drop it.
  const run = async (work: () => Promise<string>) => {
    setBusy(true);
    setNews(null);
    try {
      const text = await work();
      // A step can go wrong without throwing, and then only the host's sentence tells. Its words
      // decide between alert and status: one with "έληξε" is shown as a failure.
      setNews({ text, isBad: BAD_NEWS.test(text) });
    } catch (error) {
      setNews({ text: messageOf(error), isBad: true });
    }
    setBusy(false);
  };
  const sendCode = () =>
    run(async () => {
      const { sent, message } = await window.tirva.account.startLogin(email);
      // May be false without an error: the form then stays at the address, with the host's message
      // below it.
      setCodeSent(sent);
      return message;
    });
  const logIn = () =>
    run(async () => {
      const { message } = await window.tirva.account.verifyLogin(email, code);
      // The account then takes this form's place.
      await onLoggedIn();
      // If the form is still there, it is back at the first step with no code. When the check or
      // `onLoggedIn` throws, these lines are skipped and the typed code remains to be corrected.
      setCodeSent(false);
      setCode("");
      return message;
    });
  // Before the code is sent the address decides, afterwards the code alone: five digits keep the
  // button off, the sixth turns it on.
  const isReady = !busy && (codeSent ? code.length === CODE_LENGTH : EMAIL.test(email));
  const submit = (event: FormEvent) => {
    event.preventDefault();
    // Tested here as well as on the button, so a submit that comes another way does nothing while
    // a call is running or the entry is incomplete.
    if (isReady) void (codeSent ? logIn() : sendCode());
  };

  // Its own element: one that becomes a submit button while it is pressed submits.
  const leadsOn = (label: string) => (
    <Button key={label} type="submit" tone="primary" disabled={!isReady} aria-label={label}>
      {busy ? <Wheel /> : label}
    </Button>
  );
  return (
    <div className={styles.block}>
      <form noValidate className={styles.login} onSubmit={submit}>
        <TextField
          ref={emailField}
          type="email"
          value={email}
          disabled={codeSent}
          placeholder="email (λογαριασμός trelvix)"
          aria-label="email"
          autoComplete="email"
          data-first
          onChange={(event) => setEmail(event.target.value)}
        />
        {codeSent ? <Button onClick={() => setCodeSent(false)}>Άλλο email</Button> : leadsOn("Αποστολή κωδικού")}
        {codeSent && (
          <>
            <TextField
              className={styles.code}
              value={code}
              placeholder="κωδικός"
              aria-label="κωδικός"
              inputMode="numeric"
              autoComplete="one-time-code"
              autoFocus
              onChange={(event) => setCode(event.target.value.replace(/\D/g, "").slice(0, CODE_LENGTH))}
            />
            {leadsOn("Σύνδεση")}
          </>
        )}
      </form>
      {news && (
        <p role={news.isBad ? "alert" : "status"} className={news.isBad ? styles.failed : styles.good}>
          {news.text}
        </p>
      )}
      <Note>
        Συνδέσου με το email σου — θα λάβεις εξαψήφιο κωδικό. Αν δεν έχεις λογαριασμό trelvix, δημιουργείται με την
        πρώτη σύνδεση· μετά αγοράζεις credits από εδώ (Credits → Αγορά). Η Tirva καλεί Claude και OpenAI μέσω του
        trelvix με τα κλειδιά της εταιρείας και κάθε κλήση αφαιρεί credits από το υπόλοιπό σου· δεν χρειάζεσαι
        Anthropic/OpenAI λογαριασμό. Σε κάθε κουμπί βλέπεις εκ των προτέρων «≈ N cr.» και μετά την κλήση την ακριβή
        χρέωση. <LinkButton onClick={openPrices}>Πακέτα & τιμές →</LinkButton>
      </Note>
      <ServerField />
    </div>
  );
}

/**
 * Stored with each keystroke. While it is empty, the default address shows as the placeholder.
 */
const ServerField = () => (
  <details>
    <summary>Για προχωρημένους: διεύθυνση server</summary>
    <TextField
      value={usePreferences(({ prefs }) => prefs.trelvixApiBase ?? "")}
      placeholder={DEFAULT_API_BASE}
      aria-label="Διεύθυνση server"
      onChange={(event) => void putPreference("trelvixApiBase", event.target.value)}
    />
  </details>
);
