const UA = "Mozilla/5.0 (Windows NT 10.0; Win64; x64) TirvaBIM/0.3 (+reference-fetch)";
const ACCEPT = "text/html,application/xhtml+xml,image/*;q=0.9,*/*;q=0.8";
const TIMEOUT_MS = 20_000;
export const MAX_IMAGE_BYTES = 50 * 1024 * 1024;

/** A page or picture of the open web. The time limit is for its head; `readBytes` has its own. */
export async function fetchWithTimeout(
  address: string,
  timeoutMs = TIMEOUT_MS,
  { headers, ...options }: { headers?: Record<string, string>; method?: string } = {},
): Promise<Response> {
  const { protocol, host } = new URL(address);
  if (protocol !== "http:" && protocol !== "https:") throw new Error(`Η διεύθυνση δεν είναι ιστοσελίδα: ${address}`);
  const late = new AbortController();
  const limit = setTimeout(() => late.abort(), timeoutMs);
  try {
    const sent = { "User-Agent": UA, Accept: ACCEPT, ...headers };
    return await fetch(address, { ...options, headers: sent, redirect: "follow", signal: late.signal });
  } catch {
    throw new Error(`Η σελίδα δεν απαντά: ${host}. Έλεγξε τη διεύθυνση και τη σύνδεση.`);
  } finally {
    clearTimeout(limit);
  }
}

/**
 * What a reply holds, as far as the limit: a link may lead to a film, or to an answer without an end. Rejects when
 * nothing comes for a while.
 */
export async function readBytes({ body }: Response, limit: number): Promise<{ bytes: Buffer; isWhole: boolean }> {
  const pieces: Uint8Array[] = [];
  let size = 0;
  const reader = body?.getReader();
  try {
    while (reader) {
      const { done, value } = await soon(reader.read());
      if (done) break;
      pieces.push(value);
      size += value.length;
      if (size > limit) return { bytes: Buffer.concat(pieces).subarray(0, limit), isWhole: false };
    }
    return { bytes: Buffer.concat(pieces), isWhole: true };
  } finally {
    reader?.cancel().catch(() => {});
  }
}

async function soon<T>(next: Promise<T>): Promise<T> {
  let limit: NodeJS.Timeout | undefined;
  const late = new Promise<never>((_, reject) => {
    limit = setTimeout(() => reject(new Error("Η σελίδα σταμάτησε να στέλνει. Δοκίμασε ξανά.")), TIMEOUT_MS);
  });
  return Promise.race([next, late]).finally(() => clearTimeout(limit));
}

/** Null for what is no whole picture. */
export async function fetchImage(address: string, headers?: Record<string, string>): Promise<Buffer | null> {
  const reply = await fetchWithTimeout(address, TIMEOUT_MS, { headers });
  if (!reply.ok) return null;
  const { bytes, isWhole } = await readBytes(reply, MAX_IMAGE_BYTES);
  return isWhole ? bytes : null;
}
