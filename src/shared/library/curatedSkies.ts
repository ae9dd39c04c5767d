/*
 * Holds a fixed list of skies, each with a Greek label and a time of day. `selectHdris` puts them
 * ahead of the rest of the catalogue in the order given here, so a small download takes them from
 * the top: a count of 3 gives two afternoon skies and one at noon, if the catalogue has them.
 */
import type { SkyTime } from "./libraryIndex";

interface CuratedSky {
  /** Of Poly Haven. */
  id: string;
  gr: string;
  /**
   * Set by hand, whereas `timeIn` infers it from tags for other skies. A dawn can so be "morning"
   * here, though the tag "sunrise" would make it "sunset" there.
   */
  time: SkyTime;
}

/** Outdoor skies that suit architecture. */
export const CURATED_HDRIS: readonly CuratedSky[] = [
  { id: "kloofendal_48d_partly_cloudy_puresky", gr: "Μερική συννεφιά, απόγευμα", time: "afternoon" },
  { id: "qwantani_puresky", gr: "Καθαρός ουρανός, απόγευμα", time: "afternoon" },
  { id: "syferfontein_1d_clear_puresky", gr: "Καθαρός ουρανός, μεσημέρι", time: "noon" },
  { id: "kloppenheim_06_puresky", gr: "Αραιά σύννεφα, μεσημέρι", time: "noon" },
  { id: "belfast_sunset_puresky", gr: "Ηλιοβασίλεμα", time: "sunset" },
  { id: "kiara_1_dawn", gr: "Χαραυγή", time: "morning" },
  { id: "spruit_sunrise", gr: "Ανατολή", time: "morning" },
  { id: "industrial_sunset_puresky", gr: "Ζεστό ηλιοβασίλεμα", time: "sunset" },
  { id: "drakensberg_solitary_mountain_puresky", gr: "Καθαρός ουρανός, πρωί", time: "morning" },
  { id: "citrus_orchard_road_puresky", gr: "Καθαρός ουρανός, μεσημέρι (θερμός)", time: "noon" },
  { id: "wasteland_clouds_puresky", gr: "Σύννεφα, απόγευμα", time: "afternoon" },
  { id: "table_mountain_1_puresky", gr: "Καθαρός ουρανός, αργά το απόγευμα", time: "afternoon" },
  { id: "kloofendal_overcast_puresky", gr: "Συννεφιά (μαλακό φως)", time: "overcast" },
  { id: "rosendal_plains_2", gr: "Πεδιάδα, απόγευμα", time: "afternoon" },
  { id: "moonless_golf", gr: "Νύχτα", time: "night" },
  { id: "dikhololo_night", gr: "Νύχτα με φεγγάρι", time: "night" },
];
