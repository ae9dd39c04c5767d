/*
 * Answers a worker's request by reading the survey text it receives.
 */
import { readSurvey } from "../../shared/site/readSurvey";
import { answerFromWorker } from "../lib/answerFromWorker";

answerFromWorker(([text, fileName]: [string, string]) => readSurvey(text, fileName));
