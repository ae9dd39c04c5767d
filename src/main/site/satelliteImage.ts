/*
 * Fetches a satellite picture of a place through the account's backend and returns it as a data
 * URL with its size. Coordinates and token are checked before the request, so a refusal there
 * costs nothing. The charge is read from the reply's headers and reported before the content is
 * judged.
 */
import type { SatelliteRequest, StaticMapImage } from "../../shared/ai/site";
import { type Account, NOT_CONNECTED_MESSAGE } from "../account/account";
import { exchange } from "../ai/transport";
import { describeAccountError } from "../errors/accountErrors";
import { withConnectionSentence } from "../errors/describeError";
import { pngOrJpegSize } from "../imageFiles/imageSize";
import type { Settings } from "../settings/settings";
import { requireTerms } from "../terms/acceptance";

/** The backend asks for a square map of this many pixels, twice as fine. */
const SIZE = 640;
const SCALE = 2;
const TIMEOUT_MS = 60_000;

/**
 * Looks only for a token and asks no server, so a yes doesn't promise enough credits.
 */
export function satelliteAvailable({ accountToken }: Pick<Account, "accountToken">): { ok: boolean; message: string } {
  return accountToken()
    ? { ok: true, message: "Δορυφορική εικόνα μέσω Trelvix (2 credits ανά εικόνα)" }
    : {
        ok: false,
        message:
          "Συνδέσου με τον λογαριασμό Trelvix για δορυφορική εικόνα — ή εισήγαγε screenshot από το Google Maps / Κτηματολόγιο.",
      };
}

export async function fetchSatellite(
  settings: Settings,
  account: Account,
  { lat, lon, zoom }: SatelliteRequest,
): Promise<StaticMapImage> {
  if (!Number.isFinite(lat) || !Number.isFinite(lon) || Math.abs(lat) > 85)
    throw new Error("Μη έγκυρες συντεταγμένες.");
  requireTerms(settings);
  const token = account.accountToken();
  if (!token) throw new Error(NOT_CONNECTED_MESSAGE);

  // Whole steps from 15 to 21: 18.5 becomes 19, 3 becomes 15 and 30 becomes 21.
  const tiles = Math.min(21, Math.max(15, Math.round(zoom)));
  const address = `${account.apiBase()}/maps/static?lat=${lat}&lon=${lon}&zoom=${tiles}`;
  const headers = { Authorization: `Bearer ${token}` };
  const reply = await withConnectionSentence(exchange(address, { headers, timeout: TIMEOUT_MS }));
  // An error status ends here, before a charge is reported.
  if (!reply.ok) throw new Error(describeAccountError(reply.status, reply.bytes.toString()));

  // Charged already, whatever came back.
  const [charged, balance] = ["charged", "balance"].map((name) => reply.headers[`x-tirva-credits-${name}`]);
  // An empty header would turn into the number 0, so the texts are tested first. Unless both are
  // numbers, nothing is reported.
  if (charged && balance && Number.isFinite(Number(charged)) && Number.isFinite(Number(balance))) {
    account.reportCharge({ charged: Number(charged), balance: Number(balance) });
  }
  // Parameters are cut off: `image/png; q=1` gives `image/png`.
  const type = (reply.headers["content-type"] ?? "image/png").split(";")[0].trim();
  if (!type.startsWith("image/")) throw new Error("Ο server δεν επέστρεψε εικόνα.");
  // When the size can't be read from the bytes, the expected 640 × 2 = 1280 stands in.
  const { width, height } = pngOrJpegSize(reply.bytes) ?? { width: SIZE * SCALE, height: SIZE * SCALE };
  return { dataUrl: `data:${type};base64,${reply.bytes.toString("base64")}`, width, height, scale: SCALE };
}
