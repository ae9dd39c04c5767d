/*
 * Offers the stages that can follow the 3D plan as a row of buttons, each of which only switches
 * the stage in the store. What the project holds so far decides which can be pressed.
 */
import type { StageId } from "../../../shared/project/stages";
import { Button } from "../../components/Button";
import { store, useStore } from "../../store/store";

const WAYS: readonly (readonly [stage: StageId, label: string, title: string])[] = [
  [
    "ai",
    "Φωτορεαλιστική εκδοχή με AI →",
    "Φωτορεαλιστική εκδοχή της 3D κάτοψης με AI πάνω στο ακριβές render (χρεώνει credits)",
  ],
  ["render", "Φωτορεαλισμός →", "Φυσικός φωτισμός (path tracing) της ίδιας θέας"],
  ["scene", "Υλικά & φως →", "Υλικά δαπέδων και τοίχων (και ανά δωμάτιο), βιβλιοθήκη υλικών και 3D επίπλων, ήλιος"],
];

/** Where a 3D plan can go from here. */
export function StageButtons() {
  // Without a model all the buttons are off. The AI stage needs a scene as well, while "render"
  // and "scene" open with the model alone.
  const hasModel = useStore(({ project }) => project.bim !== null);
  const hasScene = useStore(({ project }) => project.scene !== null);
  return WAYS.map(([stage, label, title]) => (
    <Button
      key={stage}
      tone={stage === "scene" ? "primary" : "plain"}
      title={title}
      disabled={!hasModel || (stage === "ai" && !hasScene)}
      onClick={() => store().setStage(stage)}
    >
      {label}
    </Button>
  ));
}
