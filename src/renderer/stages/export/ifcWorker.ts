/*
 * Answers a model and its options with the IFC text, away from the page's thread.
 */
import { writeIfc } from "../../../shared/ifc/write/writeIfc";
import { answerFromWorker } from "../../lib/answerFromWorker";

answerFromWorker(([bim, options]: Parameters<typeof writeIfc>) => ({ text: writeIfc(bim, options) }));
