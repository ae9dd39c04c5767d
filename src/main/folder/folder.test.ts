/*
 * Builds real folders on disk, reads them with `readFolder` and compares the records that come
 * back. The first groups follow a path through the listing (order, links, doubles, the limit of
 * 80) and then through the readers of each kind with their size limits. The last group leaves
 * folders aside and gives bytes straight to `isImageBomb` and `reencodeImage`, with pictures drawn
 * on a canvas or written as hex. The expected error texts are the Greek sentences that end up in a
 * record's `error`, so rewording one there breaks a test here.
 */
import { symlinkSync, truncateSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { createCanvas, loadImage } from "@napi-rs/canvas";
import { describe, expect, it } from "vitest";
import { temporaryFolder } from "../fixtures/folder";
import { isImageBomb } from "../imageFiles/imageSize";
import { reencodeImage } from "../imageFiles/reencodeImage";
import { readFolder } from "./readFolder";

/**
 * The content is a single "x", which is no valid drawing or picture: such files still get a
 * record, only with an `error`.
 */
const named = (paths: string[]) => Object.fromEntries(paths.map((path) => [path, "x"]));
/**
 * Keeps the order in which `readFolder` returns the files, so a comparison checks the sorting,
 * too.
 */
const rels = async (...paths: string[]) => (await readFolder(paths)).files.map(({ rel }) => rel);

describe("readFolder lists", () => {
  it("what a project folder holds, in Greek order, without copies and hidden files", async () => {
    const folder = temporaryFolder(
      named([
        "β.txt",
        "Α.txt",
        "άλφα/1.txt",
        "Παλιά/1.txt",
        "OLD/1.txt",
        "αρχειο/1.txt",
        "αρχείο/1.txt",
        "old_versions/1.txt",
        ".git/1.txt",
        "~$lock.txt",
        ".hidden.txt",
        "a/b/c/d/in.txt",
        "a/b/c/d/e/out.txt",
        "setup.exe",
      ]),
    );
    // Only `setup.exe` counts as skipped: it is listed but has no kind. Hidden files and the
    // contents of skipped folders never reach the listing, so they aren't counted.
    expect(await readFolder([folder])).toMatchObject({ root: folder, skipped: 1 });
    // Files and folders are sorted together, and a folder is walked where its name stands: `άλφα`
    // comes between `Α.txt` and `β.txt`. The chosen folder has depth 0, so `d` has depth 4 and is
    // read, while `e` has depth 5 and isn't entered.
    expect(await rels(folder)).toEqual(
      ["Α.txt", "άλφα/1.txt", "αρχείο/1.txt", "β.txt", "a/b/c/d/in.txt", "old_versions/1.txt"].map((path) =>
        join(...path.split("/")),
      ),
    );
    // A file that is chosen by itself goes to `addFile` without passing `walk`, where hidden names
    // are sorted out.
    expect(await rels(join(folder, "~$lock.txt"), join(folder, ".hidden.txt"))).toEqual(["~$lock.txt", ".hidden.txt"]);
  });

  it("files of a neighbour folder by their bare names", async () => {
    const folder = temporaryFolder(named(["proj/a.txt", "proj2/b.txt"]));
    // The first path gives the root, here `proj`. `proj2` starts with the same letters but doesn't
    // lie below it, so a plain comparison of beginnings would go wrong.
    expect(await rels(join(folder, "proj"), join(folder, "proj2", "b.txt"))).toEqual(["a.txt", "b.txt"]);
  });

  it("one drawing for a DWG and a DXF of the same name, also where accents are characters of their own", async () => {
    // The two names differ in case and in how the accent is stored; `drawingOf` makes them equal.
    // The DXF wins, and the DWG without a partner stays.
    const folder = temporaryFolder(named(["Κάτοψη.dxf".normalize("NFD"), "κάτοψη.DWG", "άλλη.dwg"]));
    const { files, skipped } = await readFolder([folder]);
    // The name comes back as the disk holds it, so it is composed again before the comparison.
    expect(files.map(({ name }) => name.normalize("NFC"))).toEqual(["άλλη.dwg", "Κάτοψη.dxf"]);
    expect(skipped).toBe(1);
    expect(files[0].error).toContain("DWG");
  });

  it("80 files at most, drawings and models first, and nothing for paths that aren't there", async () => {
    // 400 photographs are more than `MAX_LISTED`, but they don't count towards it: the folder of
    // drawings after them is still entered.
    const photographs = Array.from({ length: 400 }, (_, i) => `01 Φωτογραφίες/${i}.jpg`);
    const folder = temporaryFolder(named([...photographs, "02 Σχέδια/a.dxf", "02 Σχέδια/b.obj", "c.exe"]));
    const { files, skipped, unread } = await readFolder([folder]);
    // 403 files are listed and 80 chosen, which leaves 323 skipped. Without `c.exe` 402 are
    // wanted, so 322 of them are unread.
    expect([files.length, skipped, unread]).toEqual([80, 323, 322]);
    // Drawings come first only in the choice. Reading keeps the order of the listing, so they
    // stand behind the 78 photographs.
    expect(files.slice(-2).map(({ name }) => name)).toEqual(["a.dxf", "b.obj"]);
    expect(await readFolder([join(folder, "gone")])).toEqual({ root: "", files: [], skipped: 0 });
    // Anything but an array is taken as an empty list.
    expect(await readFolder("a text" as never)).toEqual({ root: "", files: [], skipped: 0 });
  });
});

it("follows links out of a folder to drawings, not to private texts and pictures, and reads nothing twice", async () => {
  const folder = temporaryFolder({
    ...named(["private/key.txt", "private/face.png", "received/a.txt"]),
    "private/b.dxf": "0\nSECTION\n2\nENTITIES",
    "received/house.obj": "v 0 0 0",
  });
  const received = join(folder, "received");
  // A drawing's name makes none of a text, and an OBJ's colours are a text, too.
  for (const name of ["plan.dxf", "house.ifc", "house.mtl"])
    symlinkSync(join(folder, "private/key.txt"), join(received, name));
  // A link to a text outside the chosen folder is refused by its extension, before its content is
  // looked at.
  symlinkSync(join(folder, "private/key.txt"), join(received, "notes.txt"));
  // Leads to a file that is already listed under its real place, so it adds nothing.
  symlinkSync(join(received, "a.txt"), join(received, "same.txt"));
  // The linked folder is entered, but each file in it is judged by its own place: only `b.dxf`
  // passes, as a drawing with the right content.
  symlinkSync(join(folder, "private"), join(received, "photos"));
  // Ends at once, because the real place of `received` is already among the visited folders.
  symlinkSync(received, join(received, "loop"));
  expect(await rels(received)).toEqual(["a.txt", "house.obj", join("photos", "b.dxf")]);
  // `files[1]` is `house.obj`, whose materials would come from the linked `house.mtl`.
  expect((await readFolder([received])).files[1]).not.toHaveProperty("mtl");
  // Whoever chooses the other folder, too, means all of it.
  expect(await rels(received, join(folder, "private"))).toHaveLength(5);
});

describe("readFolder reads", () => {
  it("each kind into its own form", async () => {
    const folder = temporaryFolder({
      "a.dxf": "0\nEOF",
      "b.glb": Uint8Array.of(1, 2, 3),
      "c.obj": "mtllib other.mtl",
      "c.mtl": "newmtl a",
      "d.pdf": Uint8Array.of(4),
      "e.txt": `${"α".repeat(20000)}!`,
      "f.png": "no image",
    });
    const { files } = await readFolder([folder]);
    // Takes off what depends on the temporary folder and leaves the kind and its content.
    const content = files.map(({ path, name, rel, size, ...rest }) => rest);
    // `c.mtl` has no record of its own: its text arrives with the OBJ of the same name, although
    // that one names `other.mtl`. The text file has 20001 characters, one over the limit.
    expect(content).toEqual([
      { ext: "dxf", kind: "cad", text: "0\nEOF" },
      { ext: "glb", kind: "model", data: "AQID" },
      { ext: "obj", kind: "model", text: "mtllib other.mtl", mtl: "newmtl a" },
      { ext: "pdf", kind: "pdf", data: "BA==" },
      {
        ext: "txt",
        kind: "text",
        text: `${"α".repeat(20000)}\n[… το κείμενο συνεχίζεται: 1 χαρακτήρες δεν στάλθηκαν]`,
      },
      { ext: "png", kind: "image", error: "η εικόνα δεν διαβάζεται" },
    ]);
  });

  it("a damaged DWG in one sentence, and of an old one what to do", async () => {
    const folder = temporaryFolder({ "a.dwg": `AC1018${"\0".repeat(500)}`, "b.dwg": "AC1014" });
    // Both fail to convert. `explain` replaces the error only where the version is one that can be
    // read natively; the other error passes through unchanged.
    const [damaged, old] = (await readFolder([folder])).files;
    expect(damaged.error).toMatch(/^δεν διαβάζεται: έχει χαλάσει/);
    expect(old.error).toContain("Δεν βρέθηκε ο ODA File Converter.");
  });

  it("nothing of files beyond their limit", async () => {
    const folder = temporaryFolder();
    const sizes = { "a.dxf": 121, "b.ifc": 251, "c.pdf": 30 };
    for (const [name, megabytes] of Object.entries(sizes)) {
      writeFileSync(join(folder, name), "");
      // Lengthens the empty file to the size wanted without writing its content from memory.
      truncateSync(join(folder, name), megabytes * 1024 * 1024);
    }
    const { files } = await readFolder([folder]);
    expect(files.map(({ error, text, data }) => [error, text ?? data])).toEqual([
      ["πολύ μεγάλο σχέδιο (121 MB)", undefined],
      ["πολύ μεγάλο μοντέλο (251 MB)", undefined],
      ["PDF 30 MB — πάνω από το όριο των 12 MB ανά αρχείο", undefined],
    ]);
  });

  it("no more than one answer can hold", async () => {
    const folder = temporaryFolder({ "a.txt": "α".repeat(60), "b.txt": "β".repeat(60), "c.txt": "γ" });
    // With a limit of 100, `a.txt` takes 60. `b.txt` would make 120 and loses its content, but
    // doesn't add to the sum, so `c.txt` still fits with 61.
    const { files } = await readFolder([folder], {}, 100);
    expect(files.map(({ text, error }) => text?.length ?? error)).toEqual([
      60,
      "δεν χώρεσε μαζί με τα υπόλοιπα αρχεία: άνοιξέ το χωριστά",
      1,
    ]);
  });
});

describe("photographs", () => {
  /** Red on the left half, blue on the right. */
  const picture = (width: number, height: number) => {
    const canvas = createCanvas(width, height);
    const context = canvas.getContext("2d");
    context.fillStyle = "red";
    context.fillRect(0, 0, width / 2, height);
    context.fillStyle = "blue";
    context.fillRect(width / 2, 0, width / 2, height);
    return canvas;
  };
  // Decodes the result again and looks at the middle pixel of the top row. Comparing red with
  // blue, not with exact values, allows for the losses of JPEG.
  const view = async (bytes: Uint8Array | null) => {
    const image = await loadImage(bytes!);
    const canvas = createCanvas(image.width, image.height);
    canvas.getContext("2d").drawImage(image, 0, 0);
    const [red, , blue] = canvas.getContext("2d").getImageData(image.width >> 1, 0, 1, 1).data;
    return { width: image.width, height: image.height, top: red > blue ? "red" : "blue" };
  };

  it.each(["png", "jpeg", "webp", "gif"] as const)("are read from %s and made smaller", async (format) => {
    const bytes = await picture(2800, 20).encode(format as "png");
    // The longer side sets the scale: 1400 / 2800 = 0.5, so 20 becomes 10.
    expect(await view(await reencodeImage(bytes, { maxSide: 1400 }, { jpeg: 86 }))).toMatchObject({
      width: 1400,
      height: 10,
    });
  });

  it.each([
    ["png", "89504e470d0a1a0a0000000d49484452000186a0000186a008000000000000"],
    ["gif", `474946383961ffffffff${"00".repeat(20)}`],
    ["bmp", `424d${"00".repeat(16)}a08601006079feff${"00".repeat(4)}`],
    ["webp", "524946466eab030057454250565038580a00000030000000df2e00f72a00"],
    ["lossless webp", `5249464600000000574542505650384c000000002fffffff0f${"00".repeat(5)}`],
    ["lossy webp", "5249464600000000574542505650382000000000000000" + "9d012aff3fff3f"],
  ])("are refused unread when a small %s says that it is gigabytes", (_, head) => {
    // Only the claimed width and height count, against 100,000,000 pixels and 100 more for each
    // byte: a head of 30 bytes may claim 100,003,000.
    expect(isImageBomb(Buffer.from(head, "hex"))).toBe(true);
  });

  it("are read from bmp", async () => {
    const onePixel =
      "424d3a000000000000003600000028000000010000000100000001001800000000000400000000000000000000000000000000000000";
    const bytes = Buffer.from(`${onePixel}0000ff00`, "hex");
    // A picture smaller than `maxSide` isn't enlarged, since the scale is at most 1.
    expect(await view(await reencodeImage(bytes, { maxSide: 1400 }, "png"))).toEqual({
      width: 1,
      height: 1,
      top: "red",
    });
  });

  it("stand upright as their camera was held", async () => {
    const jpeg = await picture(80, 40).encode("jpeg");
    // The mark "turn by 90° clockwise" in an Exif block of one entry, put behind the file's first two bytes.
    const exif = Buffer.from("ffe1002245786966000049492a00080000000100120103000100000006000000000000000000", "hex");
    const turned = Buffer.concat([jpeg.subarray(0, 2), exif.subarray(0, 36), jpeg.subarray(2)]);
    // A clockwise turn swaps the sides and brings the left half, which is red, to the top.
    expect(await view(await reencodeImage(turned, { maxSide: 1400 }, { jpeg: 86 }))).toEqual({
      width: 40,
      height: 80,
      top: "red",
    });
  });

  it("keep a transparent drawing's paper white", async () => {
    const clear = await createCanvas(10, 10).encode("png");
    const image = await loadImage((await reencodeImage(clear, { maxSide: 1400 }, { jpeg: 86 }))!);
    const canvas = createCanvas(10, 10);
    canvas.getContext("2d").drawImage(image, 0, 0);
    // Without the white ground in `reencodeImage` the empty pixels would come out black, as JPEG
    // stores no opacity.
    expect([...canvas.getContext("2d").getImageData(5, 5, 1, 1).data]).toEqual([255, 255, 255, 255]);
  });
});
