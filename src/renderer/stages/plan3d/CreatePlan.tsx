/*
 * Footer that turns the chosen drawings into a 3D plan or a whole building, and tells beforehand
 * where the walls will come from and what the reading costs. The user's ticks become the read
 * options only when there is a key; those options then feed the estimate, the line of wall sources
 * and the creation itself, so all three speak of the same reading. Walls found per drawing arrive
 * through useOwnWalls, and until each chosen drawing has its entry the 3D button stays locked for
 * those with a key. The whole building takes neither the options nor the price.
 */
import { useState } from "react";
import type { FolderItem } from "../../../shared/reading/study/records";
import { AccountNote } from "../../account/AccountNote";
import { useHasKey } from "../../account/account";
import { Cost } from "../../account/Cost";
import { useEstimate } from "../../account/estimates";
import { Button } from "../../components/Button";
import { Check } from "../../components/controls";
import { useFolder } from "../../drawings/folderImport";
import { usePlanPicker } from "../../drawings/planPicker";
import { replacedLine } from "../../drawings/replacedLine";
import { estimateRead } from "../../plan3d/aiActions";
import { isNearlyEmpty, planName, titled } from "../../plan3d/choosePlans";
import { createPlan3D } from "../../plan3d/createPlan3D";
import { usePlan3D } from "../../plan3d/progress";
import { FOUND_WALLS, type ReadOptions } from "../../plan3d/readSheet";
import { makeWholeBuilding } from "../../plan3d/wholeBuilding";
import { store, useStore } from "../../store/store";
import styles from "./Files.module.css";
import { useOwnWalls } from "./useOwnWalls";

interface CreatePlanProps {
  chosen: readonly FolderItem[];
  isBusy: boolean;
  /** After a 3D plan was made. */
  onDone(): void;
}

/**
 * Where the ticks start: furniture and check are on, while walls go to Claude only if the user
 * asks for it.
 */
const FIRST = { furniture: true, forceClaude: false, check: true };
/** What costs credits is off without an account. */
const BY_LAYERS: ReadOptions = { furniture: false, forceClaude: false, check: false };

/**
 * The first word of each entry indexes the options and names the field that setWanted changes, so
 * it must stay a key of FIRST; then come the label and its tooltip.
 */
const OPTIONS = [
  [
    "furniture",
    "Έπιπλα με Claude",
    "Τα έπιπλα της κάτοψης αναγνωρίζονται από το Claude: κάθε σχεδιασμένο αντικείμενο παίρνει αριθμό και το Claude λέει τι είναι",
  ],
  [
    "forceClaude",
    "Τοίχοι πάντα με Claude",
    "Όταν τα layers τοίχων του σχεδίου είναι καθαρά, οι τοίχοι παίρνονται απευθείας από αυτά (ακριβείς και χωρίς credits). Τσέκαρέ το για να διαβαστούν οι τοίχοι με το μάτι από το Claude ακόμη και τότε.",
  ],
  [
    "check",
    "Έλεγχος του μοντέλου με Claude",
    "Το Claude βλέπει το έτοιμο μοντέλο πάνω στο σχέδιο (τοίχοι, πόρτες, παράθυρα, σκάλες) και διορθώνει ό,τι δεν συμφωνεί: χώρους που δεν κλείνουν, πόρτες σε λάθος τοίχο ή που βγήκαν παράθυρα, σκάλες που λείπουν. Ένας ή δύο έλεγχοι ανά κάτοψη.",
  ],
] as const;

/** Makes something of the chosen plans: a 3D plan, read as the user wants it, or the whole building. */
export function CreatePlan({ chosen, isBusy, onDone }: CreatePlanProps) {
  const hasKey = useHasKey();
  const folder = usePlanPicker((state) => state.folder);
  const [wanted, setWanted] = useState(FIRST);
  // The user's own ticks stay in wanted while there is no key, and apply again once there is one.
  const options = hasKey ? wanted : BY_LAYERS;
  const replaced = useStore(({ project }) => replacedLine(project));
  const ownWalls = useOwnWalls(chosen);
  // Plans whose walls have been looked for already. With three chosen and two in the map, only two
  // are listed and estimated, and with a key the 3D button waits for the third.
  const known = chosen.filter(({ dxf }) => ownWalls.has(dxf));
  const cost = useEstimate(() => estimateRead(hasKey ? known : [], options));
  const isWaiting = isBusy || chosen.length === 0;
  // Nobody pays before the cost is told.
  const isPriced = !hasKey || known.length === chosen.length;

  // The order of the tests matters: a nearly empty drawing is told as such before anything about
  // walls. Forcing Claude sets the drawing's own walls to null, so with a key the answer falls
  // through to the reading by Claude. Without a key, walls that are not from layers are told as
  // FOUND_WALLS.
  const sourceOf = ({ dxf }: FolderItem) => {
    if (dxf && isNearlyEmpty(dxf)) return "δεν έχει σχεδόν τίποτα σχεδιασμένο, ίσως είναι άλλο αρχείο";
    const own = options.forceClaude ? null : ownWalls.get(dxf);
    if (own === "layers") return "τοίχοι από τα layers του σχεδίου";
    return hasKey && !own ? "τοίχοι με ανάγνωση από το Claude" : FOUND_WALLS;
  };
  const create = async () => {
    await createPlan3D(chosen, planName(folder, chosen), options);
    // The outcome is read from the stores after the wait, as the values of this render date from
    // before the click. After an error, or with no plan made, the user stays here.
    if (store().project.plan3d && !usePlan3D.getState().error) onDone();
  };
  const build = () => {
    // The study is taken at the click; without one nothing happens.
    const { study } = useFolder.getState();
    if (study) makeWholeBuilding(chosen, study, planName(folder, chosen));
  };
  return (
    <footer className={styles.create}>
      <div className={styles.options}>
        {OPTIONS.map(([option, name, title]) => (
          <Check
            key={option}
            checked={options[option] === true}
            disabled={!hasKey || isBusy}
            title={title}
            onChange={(checked) => setWanted({ ...wanted, [option]: checked })}
          >
            {name}
          </Check>
        ))}
        <AccountNote />
      </div>
      <p>
        {chosen.length > 0
          ? titled(known)
              .map((item) => `«${item.sheet.title}»: ${sourceOf(item)}`)
              .join(" · ")
          : "Διάλεξε τουλάχιστον μία κάτοψη."}
        {!isPriced && " Υπολογισμός κόστους…"}
        {replaced && <strong> {replaced}</strong>}
      </p>
      <Button tone="quiet" disabled={isWaiting} title={replaced ?? undefined} onClick={build}>
        Ολόκληρο κτίριο με ορόφους και στέγη…
      </Button>
      <Button tone="primary" disabled={isWaiting || !isPriced} title={replaced ?? undefined} onClick={create}>
        Δημιουργία 3D κάτοψης{chosen.length > 1 && ` (${chosen.length} όροφοι)`} <Cost estimate={cost} />
      </Button>
    </footer>
  );
}
