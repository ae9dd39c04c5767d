import { MAKER_SITE } from "../../shared/makerSite";
import { messageOf } from "../../shared/text/messageOf";
import { gather } from "../shell/gather";
import { loopback } from "../shell/loopback";

const HEADERS = { "User-Agent": `Tirva/0.8 (+${MAKER_SITE})` };

/** No asset is larger: what goes on sending is no file of the library. */
const MOST_BYTES = 1_000_000_000;

/** A line this slow still brings a large archive in time. */
const LEAST_BYTES_PER_MS = 100;

/** An address of a catalogue, or where its stand-in on this machine has the same. */
export function catalogueAddress(address: string, env = process.env): string {
  const standIn = loopback(env.TIRVA_CATALOGUES);
  return standIn ? `${standIn.replace(/\/$/, "")}/${address.replace(/^https?:\/\//, "")}` : address;
}

/** `timeout` in milliseconds, for the whole exchange. */
export async function fetchJson(address: string, timeout = 20_000): Promise<unknown> {
  const bytes = await fetchBytes(address, timeout);
  try {
    return JSON.parse(Buffer.from(bytes).toString());
  } catch {
    throw new Error(`Ο διακομιστής ${siteOf(address)} απάντησε με κάτι άλλο στη θέση του καταλόγου.`);
  }
}

/** A large file gets the time that it needs on a slow line. */
export async function fetchBytes(address: string, timeout = 120_000): Promise<Uint8Array> {
  const late = new AbortController();
  let limit = setTimeout(() => late.abort(), timeout);
  try {
    const response = await fetch(catalogueAddress(address), { headers: HEADERS, signal: late.signal });
    if (!response.ok) {
      response.body?.cancel().catch(() => {});
      throw new AnswerError(`Ο διακομιστής δεν έδωσε το αρχείο: HTTP ${response.status} (${address}).`);
    }
    const announced = Number(response.headers.get("content-length")) || 0;
    if (announced > MOST_BYTES) throw new AnswerError(tooLarge(address));
    clearTimeout(limit);
    limit = setTimeout(() => late.abort(), Math.max(timeout, announced / LEAST_BYTES_PER_MS));
    const bytes = await gather(response.body, MOST_BYTES);
    if (!bytes) throw new AnswerError(tooLarge(address));
    return bytes;
  } catch (error) {
    if (error instanceof AnswerError) throw new Error(error.message);
    throw new Error(
      late.signal.aborted ? `Ο διακομιστής ${siteOf(address)} άργησε πολύ.` : unreachable(address, error),
    );
  } finally {
    clearTimeout(limit);
    // Also ends an answer that nobody reads to its end.
    late.abort();
  }
}

/** The server answered, and this is what is wrong with it. */
class AnswerError extends Error {}

const siteOf = (address: string): string => new URL(address).host;

const tooLarge = (address: string): string =>
  `Το αρχείο από ${siteOf(address)} είναι πολύ μεγάλο (έως ${MOST_BYTES / 1e9} GB).`;

/** The engine says no more than that fetching failed; why stands in the cause. */
function unreachable(address: string, error: unknown): string {
  const { code } = (error instanceof Error && error.cause instanceof Error ? error.cause : {}) as NodeJS.ErrnoException;
  const isCut = code === "UND_ERR_SOCKET" || /terminated/.test(messageOf(error));
  return isCut
    ? `Η σύνδεση με ${siteOf(address)} κόπηκε στη μέση της λήψης.`
    : `Ο διακομιστής ${siteOf(address)} δεν απαντά. Έλεγξε τη σύνδεση.`;
}
