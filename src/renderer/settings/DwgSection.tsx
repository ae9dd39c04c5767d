/*
 * Lets the user choose how DWG drawings are read and where the external converter lies, and shows
 * which converter the host finds. Both controls store their value at once through `put`, which
 * then asks the host again, so the note at the bottom follows each change. The answer lives in
 * `useConverter`, which drops a reply once a later question has been asked.
 */
import { useCallback, useEffect, useRef, useState } from "react";
import { ODA_CONVERTER_PAGE } from "../../shared/dwg/converterPage";
import { Button } from "../components/Button";
import { TextField } from "../components/controls";
import { LinkButton } from "../components/LinkButton";
import { onMac } from "../lib/kbd";
import { openLink } from "../store/openLink";
import { Choice, Lines, Note } from "./Lines";
import { putPreference, usePreferences } from "./preferences";
import styles from "./Settings.module.css";

/**
 * The empty value is the automatic choice. A stored value other than "oda" is shown as this one
 * too.
 */
const READERS = [
  ["", "αυτόματα: απευθείας (2000/2004/2007/2010/2013/2018), αλλιώς ODA"],
  ["oda", "πάντα με τον ODA File Converter"],
] as const;

/**
 * Chosen once, when the module loads. `path` is only the placeholder of the empty field and isn't
 * stored by itself; `file` and `extension` go to the file picker.
 */
const CONVERTER = onMac()
  ? { path: "/Applications/ODAFileConverter.app", file: "ODAFileConverter.app", extension: "app" }
  : {
      path: "C:\\Program Files\\ODA\\ODAFileConverter\\ODAFileConverter.exe",
      file: "ODAFileConverter.exe",
      extension: "exe",
    };

export function DwgSection() {
  const { dwgReader, odaPath } = usePreferences((state) => state.prefs);
  const [converter, askAgain] = useConverter();
  // The host is asked only after the preference has been put: asked earlier, it could still answer
  // by the old value.
  const put = async (key: string, value: string) => {
    await putPreference(key, value);
    askAgain();
  };
  const search = async () => {
    // A failed call becomes null, and without a path nothing is stored, so the present one stays.
    const path = await window.tirva.prefs.pickFile(CONVERTER.file, [CONVERTER.extension]).catch(() => null);
    if (path) await put("odaPath", path);
  };
  return (
    <>
      <Lines>
        <Choice
          label="Ανάγνωση DWG"
          value={dwgReader === "oda" ? "oda" : ""}
          options={READERS}
          onChange={(reader) => put("dwgReader", reader)}
        />
        <div className={styles.line}>
          <span>
            ODA File Converter{" "}
            <LinkButton onClick={() => openLink(`https://${ODA_CONVERTER_PAGE}`)}>δωρεάν λήψη</LinkButton>
          </span>
          <div className={styles.pair}>
            <TextField
              value={odaPath ?? ""}
              placeholder={CONVERTER.path}
              aria-label="Διαδρομή του ODA File Converter"
              onChange={(event) => put("odaPath", event.target.value)}
            />
            <Button onClick={search}>Αναζήτηση…</Button>
          </div>
        </div>
      </Lines>
      <Note>
        Τα DWG των AutoCAD 2000, 2004, 2007, 2010, 2013 και 2018 (και όσων προγραμμάτων αποθηκεύουν σε αυτές τις μορφές)
        διαβάζονται απευθείας από την Tirva, χωρίς εγκατάσταση. Ο ODA File Converter χρειάζεται μόνο για πολύ παλιά DWG
        (R14 και πριν) ή όταν η απευθείας ανάγνωση αρνηθεί ένα αρχείο (έλεγχος ακεραιότητας) — τότε χρησιμοποιείται
        αυτόματα, μετατρέποντας σε DXF 2018 ASCII σε προσωρινό φάκελο.{" "}
        {converter !== undefined && (converter ? `Βρέθηκε: ${converter}` : "Δεν βρέθηκε αυτόματα — όρισε τη διαδρομή.")}
      </Note>
    </>
  );
}

/** The converter that the host would run: null when it finds none, undefined before it has answered. */
function useConverter(): [string | null | undefined, () => void] {
  const [converter, setConverter] = useState<string | null>();
  // Number of the latest question. A ref, since counting up must not render anew.
  const turn = useRef(0);
  const ask = useCallback(async () => {
    const mine = ++turn.current;
    const found = await window.tirva.dxf.dwgConverter().catch(() => null);
    // Typing a path asks once a letter, and replies may overtake each other. When the reply to
    // question 2 arrives after question 3 was asked, 2 !== 3 and it is dropped.
    if (mine === turn.current) setConverter(found);
  }, []);
  useEffect(() => {
    ask();
  }, [ask]);
  return [converter, ask];
}
