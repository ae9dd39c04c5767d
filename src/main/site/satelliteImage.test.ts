/*
 * Runs the satellite channels against a test backend with a logged-in account. The cases follow a
 * picture from request to charge, then the refusals: impossible places, an answer that is no
 * image, missing credits and a broken connection.
 */
import { expect, it } from "vitest";
import type { ChargeEvent } from "../../shared/channels/records";
import { logIn } from "../fixtures/account";
import { siteHandlers } from "./siteHandlers";

/**
 * The zoom lies between two steps on purpose: 18.5 is rounded to the 19 expected in the query.
 */
const NAXOS = { lat: 37.1, lon: 25.4, zoom: 18.5 };

/**
 * Charges are collected from the account's own event, so the tests see what `reportCharge` passes
 * on.
 */
async function start() {
  const app = await logIn(10);
  const site = siteHandlers(app.settings, app.account);
  const charges: ChargeEvent[] = [];
  app.account.onCharge((charge) => charges.push(charge));
  return { ...app, fetchSatellite: site["site:fetchSatellite"], available: site["site:satelliteAvailable"], charges };
}

it("brings a map with its size, and tells what it cost", async () => {
  const { fetchSatellite, backend, charges, available, account } = await start();
  expect(await fetchSatellite(NAXOS)).toMatchObject({
    ...{ width: 1280, height: 1280, scale: 2 },
    dataUrl: expect.stringMatching(/^data:image\/png;base64,/),
  });
  expect(String(backend.requests.at(-1)?.query)).toBe("lat=37.1&lon=25.4&zoom=19");
  // From the 10 credits of the login, 2 are taken and 8 are left.
  expect(charges).toEqual([{ charged: 2, balance: 8 }]);
  expect(await available()).toMatchObject({ ok: true });
  await account.logout();
  expect(await available()).toMatchObject({ ok: false });
});

it("asks only for places that can be, and reports the charge of what is no map", async () => {
  const { fetchSatellite, backend, charges } = await start();
  // Latitude ends at 85, and the text "37" is refused because `Number.isFinite` converts nothing.
  for (const place of [{ lat: 85.1 }, { lat: "37" }, { lon: Number.NaN }]) {
    await expect(fetchSatellite({ ...NAXOS, ...(place as object) })).rejects.toThrow("Μη έγκυρες συντεταγμένες.");
  }
  backend.fault("map page");
  await expect(fetchSatellite(NAXOS)).rejects.toThrow("Ο server δεν επέστρεψε εικόνα.");
  // The one charge belongs to the answer that was no image; the three refused places added none.
  expect(charges).toHaveLength(1);
  backend.fault("no credits");
  await expect(fetchSatellite(NAXOS)).rejects.toThrow("η κλήση χρειάζεται έως 1.200 cr.");
  backend.fault("cut before the head");
  await expect(fetchSatellite(NAXOS)).rejects.toThrow("Δεν υπάρχει σύνδεση με τον server του Trelvix.");
});
