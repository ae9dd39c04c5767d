/*
 * Puts together one chat question on how well the model fits the active floor's drawing, and sends
 * it with two pictures. Where a numeric comparison is available, its summary is added to the text.
 * Any corrections come from the chat's answer, not from here.
 */
import { planDiffSummary } from "../../shared/bim/planDiff";
import { activeFloorOf } from "../../shared/project/projectRecord";
import { diffOf } from "../building/planDifference";
import { planFrame } from "../plan2d/planFrame";
import { rasterizeBimCheck, rasterizeForClaude } from "../plan2d/rasters";
import { activeStorey } from "../store/activeStorey";
import { store } from "../store/store";
import { sendChat } from "./chat/sendChat";

/** Has the assistant compare the model with the active floor's drawing, and mend what it can. */
export async function runBimCheck(): Promise<void> {
  const { project } = store();
  const floor = activeFloorOf(project);
  const { bim } = project;
  if (!floor || !bim) throw new Error("Χρειάζεται μοντέλο BIM.");
  const { dxf, interpretation, name } = floor;
  const storey = activeStorey();
  const { toDrawing } = planFrame(floor);
  // The order matters: the question calls the bare drawing image 1 and the one with the model on
  // top image 2.
  const images = [
    rasterizeForClaude(dxf, interpretation).base64,
    rasterizeBimCheck(dxf, interpretation, bim, storey, toDrawing),
  ];
  const diff = diffOf(floor, bim, storey);
  // Without a difference to report from diffOf, the question goes out alone and the assistant has
  // just the pictures to go by.
  await sendChat(diff ? `${questionFor(name)}\n\n${figures(planDiffSummary(diff))}` : questionFor(name), "bim", images);
}

const questionFor = (floor: string): string =>
  `Έλεγξε το μοντέλο BIM σε σχέση με την κάτοψη «${floor}» (εικόνα 1 = αρχική κάτοψη, εικόνα 2 = κάτοψη με το BIM από πάνω και κάνναβο μέτρων). Εντόπισε διαφορές (τοίχοι, ανοίγματα, χώροι, κλίμακα) και διόρθωσε ό,τι μπορείς με τα εργαλεία.`;

const figures = (summary: string): string =>
  `Αριθμητικός έλεγχος (σε μέτρα, συντεταγμένες μοντέλου): ${summary} Οι ακάλυπτες γραμμές είναι συνήθως τοίχοι που λείπουν ή layer σε λάθος ρόλο· οι αστήρικτοι τοίχοι συνήθως λάθος γεφυρώσεις/ενώσεις — πρότεινε διορθώσεις ή ρώτα.`;
