import { STORED_ANSWERS, type StoredAnswer } from "../shared/channels/storedAnswer";

/** An answer, or the blob that it only names. */
export async function fetchStored(answer: unknown): Promise<unknown> {
  if (!isStored(answer)) return answer;
  const response = await fetch(STORED_ANSWERS + answer.answerAt);
  if (!response.ok) throw new Error("Η σύνδεση με την εφαρμογή διακόπηκε.");
  return response.blob();
}

const isStored = (answer: unknown): answer is StoredAnswer =>
  typeof answer === "object" && answer !== null && typeof (answer as Partial<StoredAnswer>).answerAt === "string";
