/*
 * Swaps references to stored blobs for the blobs themselves, fetched over HTTP. Only the answer
 * and its direct fields are looked at, so a reference lying deeper stays as it is.
 */
import { STORED_ANSWERS, type StoredAnswer } from "../shared/channels/storedAnswer";

/** An answer with the blobs that it only names, as a whole or in its fields. */
export async function fetchStored(answer: unknown): Promise<unknown> {
  if (isStored(answer)) return fetchBlob(answer);
  if (typeof answer !== "object" || answer === null || !Object.values(answer).some(isStored)) return answer;
  // The fields are fetched side by side, and the first failure rejects the whole answer.
  const fields = Object.entries(answer).map(async ([key, value]) => [
    key,
    isStored(value) ? await fetchBlob(value) : value,
  ]);
  return Object.fromEntries(await Promise.all(fields));
}

async function fetchBlob({ answerAt }: StoredAnswer): Promise<Blob> {
  const response = await fetch(STORED_ANSWERS + answerAt);
  if (!response.ok) throw new Error("Η σύνδεση με την εφαρμογή διακόπηκε.");
  return response.blob();
}

const isStored = (answer: unknown): answer is StoredAnswer =>
  typeof answer === "object" && answer !== null && typeof (answer as Partial<StoredAnswer>).answerAt === "string";
