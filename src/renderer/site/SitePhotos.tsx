/*
 * Shows each photograph with its kind, direction and note, and passes every edit on at once by the
 * photo's id. It keeps no copy of its own: the inputs show what the photos prop holds, so an edit
 * becomes visible when the changed list comes back.
 */
import { COMPASS_GR, COMPASS8 } from "../../shared/scene/compass";
import type { SitePhoto } from "../../shared/site/sitePhotos";
import { Button } from "../components/Button";
import { Card } from "../components/Card";
import { Select, TextField } from "../components/controls";
import { Thumbnail } from "../pictures/Thumbnail";
import { useIsBusy } from "../store/store";
import styles from "./SiteContextPanel.module.css";
import { addPhotos, changePhoto, removePhoto } from "./siteImagery";

/**
 * The kind decides how the direction is read. North with "outward" means looking north from the
 * plot; with "towards-plot" it means standing to the north and looking back at the plot.
 */
const KINDS = [
  ["outward", "από το οικόπεδο, κοιτώντας προς…"],
  ["towards-plot", "από έξω (δρόμο), προς το οικόπεδο, από…"],
] as const;

/**
 * The compass points come in the order of COMPASS8, with the aerial choice last because it has no
 * bearing. The inner as const keeps each entry a pair instead of a loose array.
 */
const DIRECTIONS: readonly (readonly [SitePhoto["direction"], string])[] = [
  ...COMPASS8.map((direction) => [direction, `${direction} · ${COMPASS_GR[direction]}`] as const),
  ["aerial", "αεροφωτογραφία / drone"],
];

/** Photographs of the plot and of what lies around it, each with the direction that it shows. */
export function SitePhotos({ photos }: { photos: readonly SitePhoto[] }) {
  const isBusy = useIsBusy();
  // Rows are keyed by id, so removing one photo leaves the inputs of the others in place.
  return (
    <Card
      className={styles.card}
      title={`Φωτογραφίες περιβάλλοντος (${photos.length})`}
      aside={
        <Button small disabled={isBusy} onClick={addPhotos}>
          ➕ Φωτογραφίες…
        </Button>
      }
    >
      {photos.length > 0 && (
        <div className={styles.photos}>
          {photos.map(({ id, dataUrl, kind, direction, label }) => (
            <div key={id} className={styles.photo}>
              <Thumbnail dataUrl={dataUrl} />
              <Button small tone="quiet" aria-label={`Αφαίρεση: ${label}`} onClick={() => removePhoto(id)}>
                ✕
              </Button>
              <Select
                aria-label="Από πού τραβήχτηκε"
                title="Από πού τραβήχτηκε"
                value={kind}
                options={KINDS}
                onChange={(chosen) => changePhoto(id, { kind: chosen })}
              />
              <Select
                aria-label="Κατεύθυνση"
                value={direction}
                options={DIRECTIONS}
                onChange={(chosen) => changePhoto(id, { direction: chosen })}
              />
              <TextField
                aria-label="Σημείωση"
                placeholder="σημείωση"
                value={label}
                onChange={(event) => changePhoto(id, { label: event.target.value })}
              />
            </div>
          ))}
        </div>
      )}
    </Card>
  );
}
