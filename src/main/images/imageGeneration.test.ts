/*
 * Drives the image engine from login to finished picture and holds it to three things at once:
 * what the caller gets, which requests reached the backend, and what was charged. A helper logs in
 * and opens the engine on that account's settings, and the tests then read the backend's request
 * list and the charges beside the engine's answer. The size rule is tested without a backend,
 * since it is a plain function.
 */
import { loadImage } from "@napi-rs/canvas";
import { expect, it } from "vitest";
import type { ImageGenerateRequest } from "../../shared/ai/images";
import { PIXEL } from "../ai/fixtures/requests";
import type { FaultName } from "../backend/faults";
import { logIn } from "../fixtures/account";
import { openaiSize, openImageEngine } from "./imageGeneration";

/**
 * Has a ratio of 1024 / 768 = 1.33, so the landscape size 1536x1024 is what the engine must ask
 * for.
 */
const REQUEST: ImageGenerateRequest = { prompt: "A house.", width: 1024, height: 768, baseImage: PIXEL };

async function start() {
  const app = await logIn();
  const engine = openImageEngine(app.settings, app.account);
  return { ...app, engine };
}

it("makes an image of the asked shape, and counts it", async () => {
  const { engine, backend, charges } = await start();
  const { image, info } = await engine.generateImage({ ...REQUEST, refine: true });
  expect(await loadImage(Buffer.from(image, "base64"))).toMatchObject({ width: 1536, height: 1024 });
  expect(info).toBe("OpenAI gpt-image-2.6-sunburst · 1536x1024 · medium · refine");
  expect(engine.imageUsage()).toEqual({ "medium:1536x1024": 1 });
  expect(charges()).toHaveLength(1);
  expect(backend.requests.at(-1)?.body).toMatchObject({
    images: [{ image_url: `data:image/png;base64,${PIXEL}` }],
    output_format: "png",
  });
  expect(await engine.openaiTest()).toMatchObject({
    ok: true,
    message: expect.stringContaining("μοντέλα: gpt-image-2.6-sunburst, gpt-image-2.5-sunburst, gpt-image-1"),
  });
});

// The ratios are 1.5, about 0.67 and 1.1: one above the upper limit of 1.2, one below the lower
// limit of 0.83, and one between them.
it.each([
  [1536, 1024, "1536x1024"],
  [1024, 1536, "1024x1536"],
  [1100, 1000, "1024x1024"],
])("%i × %i is sent as %s", (width, height, size) => expect(openaiSize(width, height)).toBe(size));

const NO_IMAGE = "Η OpenAI δεν επέστρεψε εικόνα.";
const NO_CONNECTION = "Δεν υπάρχει σύνδεση με τον server του Trelvix.";

/** What the user gets, the requests that were sent, and how many of them were charged. */
it.each<[FaultName, string, number, number]>([
  ["no credits", "η κλήση χρειάζεται έως 1.200 cr., υπόλοιπο 300 cr.", 1, 0],
  ["too many", "Προσωρινό όριο στη μηχανή εικόνας (429) — δοκίμασε ξανά σε λίγο: rate limited", 1, 0],
  ["server error", "Μηχανή εικόνας (OpenAI μέσω Trelvix) 500: η βάση δεν απαντά", 1, 0],
  ["login page", "Η απάντηση δεν ήρθε από τον server του Trelvix", 1, 0],
  ["cut within", NO_CONNECTION, 1, 1],
  ["early end", "κόπηκε στη μέση και δεν χρησιμοποιήθηκε. Αν χρεώθηκε, φαίνεται στο υπόλοιπο", 1, 1],
  ["form only", "image", 2, 1],
  ["image address", "image", 1, 1],
  ["image address gone", NO_IMAGE, 1, 1],
  ["no image", NO_IMAGE, 1, 1],
])("meets: %s", async (fault, told, sent, charged) => {
  const { engine, backend, charges } = await start();
  // The fault stays on for repeated requests, so a second attempt meets it too. That is why "form
  // only" counts two sends but one charge: the JSON is refused, the form goes through.
  backend.fault(fault, { times: Number.POSITIVE_INFINITY });
  // Success and failure both become one string. Bytes 1 to 3 of a PNG file spell "PNG", so a real
  // picture reads "image PNG".
  const answer = await engine.generateImage(REQUEST).then(
    ({ image }) => `image ${Buffer.from(image, "base64").toString("latin1", 1, 4)}`,
    (error) => error.message,
  );
  expect(answer).toContain(told === "image" ? "image PNG" : told);
  expect([backend.requests.filter(({ path }) => path.endsWith("/edits")).length, charges().length]).toEqual([
    sent,
    charged,
  ]);
});
