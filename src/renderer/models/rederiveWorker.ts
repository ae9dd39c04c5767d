import type { BimModel } from "../../shared/bim/model";
import { rederiveImportedModel } from "../../shared/meshes/rederive";
import { answerFromWorker } from "../lib/answerFromWorker";

answerFromWorker(([bim, storeyHeight]: [BimModel, number]) => rederiveImportedModel(bim, storeyHeight));
