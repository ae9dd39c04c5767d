/*
 * Checks the image settings on real settings in a temporary folder, and the picking of reference
 * pictures with a fake shell that is given the chosen paths. The settings tests write a choice and
 * read it back, as the read itself may move an old default.
 */
import { join } from "node:path";
import { createCanvas } from "@napi-rs/canvas";
import { expect, it } from "vitest";
import { temporaryFolder } from "../fixtures/folder";
import { fakeShell } from "../fixtures/shell";
import { openSettings } from "../settings/settings";
import { getImageSettings, setImageSettings } from "./imageSettings";
import { pickReferenceImages } from "./pickImages";

const loggedOut = { accountToken: () => null };

it.each([
  ["gpt-image-2.5-sunburst", "gpt-image-2.6-sunburst"],
  ["gpt-image-1", "gpt-image-1"],
])("moves only the old default of the image model: %s", async (stored, used) => {
  const settings = await openSettings(temporaryFolder(), fakeShell().shell);
  // Written past setImageSettings and without `modelDefault`, so the first read still has its move
  // to make. That read records the new default, and so the same model survives when chosen again.
  settings.setImagePrefs({ openaiModel: stored });
  expect(getImageSettings(settings, loggedOut)).toMatchObject({ openaiModel: used, openaiQuality: "medium" });

  // Chosen again it is a choice.
  setImageSettings(settings, loggedOut, { openaiModel: stored });
  expect(getImageSettings(settings, loggedOut).openaiModel).toBe(stored);
});

it("changes only what the patch holds, and goes back to a default on an empty value", async () => {
  const settings = await openSettings(temporaryFolder(), fakeShell().shell);
  setImageSettings(settings, loggedOut, { openaiModel: "gpt-image-1" });
  expect(setImageSettings(settings, loggedOut, { openaiQuality: "high" })).toMatchObject({
    openaiModel: "gpt-image-1",
    openaiQuality: "high",
  });
  // The blank is trimmed to an empty text, which reads as no choice.
  expect(setImageSettings(settings, loggedOut, { openaiModel: " " }).openaiModel).toBe("gpt-image-2.6-sunburst");
});

it("picks pictures scaled down, and names the files that are none", async () => {
  const picture = createCanvas(2048, 1000).toBuffer("image/png");
  // notes.jpg has a picture's name but no picture's content, and gone.png doesn't exist. Both must
  // keep their place in the answer with an empty dataUrl, without spoiling the good one between
  // them.
  const folder = temporaryFolder({ "κήπος.png": picture, "notes.jpg": "no picture" });
  const { shell } = fakeShell([join(folder, "notes.jpg"), join(folder, "κήπος.png"), join(folder, "gone.png")]);
  const images = await pickReferenceImages(shell);
  expect(images).toEqual([
    { name: "notes.jpg", dataUrl: "" },
    { name: "κήπος.png", dataUrl: expect.stringMatching(/^data:image\/jpeg;base64,/) },
    { name: "gone.png", dataUrl: "" },
  ]);
});
