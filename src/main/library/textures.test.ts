/*
 * Tests how image names are matched to texture maps, how a user's folder is listed as sets, and
 * how a single image is loaded as a data URL. The folders are temporary and the pictures are drawn
 * on a canvas, so no image files need to be kept beside the tests.
 */
import { join } from "node:path";
import { createCanvas, loadImage } from "@napi-rs/canvas";
import { expect, it } from "vitest";
import { temporaryFolder } from "../fixtures/folder";
import { pngOrJpegSize } from "../imageFiles/imageSize";
import { mapsAmong } from "./textureRoles";
import { listUserTextureSets, loadTexture } from "./userTextures";

// "Colorful" fails because a letter follows "Color". In the Metal032 row the plain PNG would pass
// for metalness, but is left out as the picture of the whole; NormalDX and NormalGL both end their
// names, and the tie goes to GL.
it.each([
  [["Brick_Color.jpg", "Brick_NormalGL.png"], { color: "Brick_Color.jpg", normal: "Brick_NormalGL.png" }],
  [["Wood_Colorful.jpg"], {}],
  [
    // As a catalogue's archive is unpacked by hand.
    ["Metal032.png", "Metal032_2K-JPG_Color.jpg", "Metal032_2K-JPG_NormalDX.jpg", "Metal032_2K-JPG_NormalGL.jpg"],
    { color: "Metal032_2K-JPG_Color.jpg", normal: "Metal032_2K-JPG_NormalGL.jpg" },
  ],
  [["metal_diff_1k.jpg", "metal_rough_1k.jpg"], { color: "metal_diff_1k.jpg", roughness: "metal_rough_1k.jpg" }],
  [["ao.png", "albedo.png", "height.png"], { ao: "ao.png", color: "albedo.png", displacement: "height.png" }],
])("knows the maps among %j", (files, maps) => expect(mapsAmong(files)).toEqual(maps));

const picture = (width: number, height: number) => createCanvas(width, height).toBuffer("image/jpeg");

it("finds the user's sets in subfolders and among loose images", async () => {
  const jpeg = picture(8, 4);
  // Each entry is a case of its own: a lone photo without a map's name, a record with a bad size,
  // a folder without images, a broken picture with a broken record, an unfinished draft, and loose
  // files that share a base name.
  const folder = temporaryFolder({
    "Λευκός_σοβάς/photo.jpg": jpeg,
    "Bricks075A/color.jpg": jpeg,
    "Bricks075A/set.json": '{ "key": "ambientcg:Bricks075A", "name": "Bricks 075A", "size": [0, "x"] }',
    "Άδειο/notes.txt": "",
    "Broken/color.jpg": "no picture",
    "Broken/set.json": "{",
    ".new-Rock058/color.jpg": jpeg,
    "Oak_Color.jpg": jpeg,
    "Oak_Normal.jpg": jpeg,
    "Oak_Roughness.jpg": jpeg,
    "Oak_AO.jpg": jpeg,
  });
  const sets = await listUserTextureSets(folder);
  // The empty folder and the draft are missing here. "Broken" stays, named after its folder as its
  // record can't be read, and the loose set gets an underscore before its id.
  expect(sets.map(({ id, name }) => [id, name])).toEqual([
    ["Λευκός_σοβάς", "Λευκός σοβάς"],
    ["Bricks075A", "Bricks 075A"],
    ["Broken", "Broken"],
    ["_Oak", "Oak"],
  ]);
  // Neither 0 nor "x" is a usable side, so the size falls back to [1, 1].
  expect(sets[1]).toMatchObject({ size: [1, 1], libraryKey: "ambientcg:Bricks075A" });
  expect(sets[1].preview).toMatch(/^data:image\/jpeg;base64,/);
  expect(sets[2].preview).toBeUndefined();
  // "Oak_AO.jpg" is not part of the set: `baseNameOf` strips only colour, normal and roughness
  // words, so its base name stays "Oak_AO".
  expect(Object.keys(sets[3])).toEqual(["id", "name", "folder", "color", "normal", "roughness"]);
  expect(await listUserTextureSets(`${folder}/gone`)).toEqual([]);
});

it("keeps every pixel of an image, the clear ones too", async () => {
  const canvas = createCanvas(3, 2);
  const context = canvas.getContext("2d");
  // Five colours for six pixels: the second is half transparent and the last stays fully clear.
  for (const [i, color] of ["#ff0000", "#00ff0080", "#0000ff", "#102030", "#fffefd"].entries()) {
    context.fillStyle = color;
    context.fillRect(i % 3, Math.floor(i / 3), 1, 1);
  }
  const file = join(temporaryFolder({ "a.png": canvas.toBuffer("image/png") }), "a.png");
  const image = await loadImage(await loadTexture(file));
  const copy = createCanvas(3, 2).getContext("2d");
  copy.drawImage(image, 0, 0);
  // Both sides are read back from a canvas, so any rounding of half-clear colours there is the
  // same for both.
  expect(copy.getImageData(0, 0, 3, 2).data).toEqual(context.getImageData(0, 0, 3, 2).data);
});

it("gives images no larger than asked, and nothing but images", async () => {
  const folder = temporaryFolder({ "wide.jpg": picture(400, 200), "key.txt": "secret", "odd.webp": "II*" });
  const sizeOf = async (maxSize?: number) => {
    const address = await loadTexture(`${folder}/wide.jpg`, maxSize);
    return pngOrJpegSize(Buffer.from(address.replace("data:image/png;base64,", ""), "base64"));
  };
  // The longer side is brought to the limit and the ratio kept: 400 to 100, so 200 to 50.
  expect(await sizeOf(100)).toEqual({ width: 100, height: 50 });
  expect(await sizeOf()).toEqual({ width: 400, height: 200 });
  // "SUkq" is "II*" in base64: the bytes come back unchanged, though they are no real picture.
  expect(await loadTexture(`${folder}/odd.webp`)).toBe("data:image/webp;base64,SUkq");
  // A text file that exists gives the same message as a file that doesn't.
  for (const name of ["gone.jpg", "key.txt"])
    await expect(loadTexture(`${folder}/${name}`)).rejects.toThrow("Δεν βρέθηκε");
});
