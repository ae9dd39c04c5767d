/*
 * Edits the office's name, contact details and logo, all of which are kept in the preferences. The
 * texts go there through `PreferenceField`. The logo is picked through the host and stored as a
 * data URL, which the preview uses directly as its source. `remark` holds what the user is told
 * when the picking ends without a new logo.
 */
import { useState } from "react";
import { messageOf } from "../../shared/text/messageOf";
import { Button } from "../components/Button";
import { TextField } from "../components/controls";
import { Note } from "./Lines";
import { putPreference, usePreferences } from "./preferences";
import styles from "./Settings.module.css";

/** Who signs the presentation. */
export function OfficeSection() {
  const { officeLogo } = usePreferences((state) => state.prefs);
  const [remark, setRemark] = useState("");
  const pickLogo = async () => {
    // Otherwise an earlier refusal would still stand beside a logo that has just been stored.
    setRemark("");
    try {
      // Only the first picture is used, however many come back; an empty list leaves `logo`
      // undefined.
      const [logo] = await window.tirva.refs.pickImages();
      // No picture and a picture without a data URL end alike: the stored logo stays, and the user
      // is told so.
      if (logo?.dataUrl) await putPreference("officeLogo", logo.dataUrl);
      else setRemark("Το λογότυπο δεν άλλαξε. Διαβάζονται εικόνες JPG, PNG, WEBP, BMP και GIF.");
    } catch (error) {
      setRemark(messageOf(error));
    }
  };
  return (
    <div className={styles.block}>
      <PreferenceField name="officeName" placeholder="Όνομα γραφείου / μηχανικού" />
      <PreferenceField name="officeContact" placeholder="Στοιχεία επικοινωνίας (τηλ., email, ιστοσελίδα)" />
      <div className={styles.row}>
        <Button onClick={pickLogo}>{officeLogo ? "🖼 Αλλαγή λογότυπου" : "🖼 Λογότυπο…"}</Button>
        {officeLogo && <img src={officeLogo} alt="Το λογότυπο του γραφείου" className={styles.logo} />}
      </div>
      {remark && <Note>{remark}</Note>}
    </div>
  );
}

/** A text that is stored letter by letter. */
const PreferenceField = ({ name, placeholder }: { name: string; placeholder: string }) => (
  <TextField
    value={usePreferences(({ prefs }) => prefs[name] ?? "")}
    placeholder={placeholder}
    aria-label={placeholder}
    onChange={(event) => void putPreference(name, event.target.value)}
  />
);
