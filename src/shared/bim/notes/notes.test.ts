import { describe, expect, it } from "vitest";
import { bimOf, spaceOf, wallOf } from "../fixtures/bimOf";
import { makeAnnotation } from "./makeAnnotation";
import { annotationsSummary, kindText } from "./noteTexts";

const HOUSE = bimOf({
  walls: [wallOf("0 0, 0 5"), wallOf("9 0, 9 5", { storey: 1 })],
  spaces: [spaceOf("Καθιστικό", "0 0, 4 0, 4 5, 0 5")],
});

const note = (text: string, x = 2, y = 2) => makeAnnotation(HOUSE, 0, [x, y], text, "A1");

describe("makeAnnotation", () => {
  it.each([
    ["τζάκι 1.5 x 0.6", "fireplace", [1.5, 0.6, 1.1], 0],
    ["καναπές 2,40 μ", "sofa", [2.4, 0.9, 0.85], 0],
    ["τραπέζι 160x90", "table", [1.6, 0.9, 0.75], 0],
    ["πολυθρόνα 90 x 90 x 110", "armchair", [0.9, 0.9, 1.1], 0],
    ["φωτιστικό στα 2,2", "lamp", [0.5, 0.5, 0.35], 2.2],
    ["lamp at 250", "lamp", [0.5, 0.5, 0.35], 2.5],
    ["φωτιστικό ύψος 7 m", "lamp", [0.5, 0.5, 0.35], 0.07],
    ["Προσοχή υγρασία", "note", [0.4, 0.4, 0.4], 1],
    ["δέντρο", "plant", [0.5, 0.5, 1.5], 0],
    ["δένδρο", "plant", [0.5, 0.5, 1.5], 0],
    // The height is not the width too.
    ["lamp at 2.2 m", "lamp", [0.5, 0.5, 0.35], 2.2],
    ["lamp height 30 cm, 60 cm", "lamp", [0.6, 0.5, 0.35], 0.3],
    ["chair with a seat 45 x 50", "chair", [0.45, 0.5, 0.9], 0],
    // Beside 120 cm, 20 is no 20 metres; beside 3 m, 12 is.
    ["βιβλιοθήκη 120x20", "wardrobe", [1.2, 0.2, 2.1], 0],
    ["kitchen 3 x 12", "kitchen", [3, 12, 0.9], 0],
    ["παιδικό κρεβάτι", "bed", [2, 1.6, 0.55], 0],
    ["street spotlight", "note", [0.4, 0.4, 0.4], 1],
  ])("reads «%s»", (text, kind, [w, d, h], z) => {
    expect(note(text)).toMatchObject({ kind, size: { w, d, h }, z, placeholder: kind !== "note" });
  });

  it("turns an object along the wall that it stands at, and names its room", () => {
    expect(note("κρεβάτι", 1.3)).toMatchObject({ rotationDeg: 90, room: "Καθιστικό" });
    const outside = note("κρεβάτι", -1.7);
    expect(outside.rotationDeg).toBeNull();
    expect(outside).not.toHaveProperty("room");
  });
});

describe("texts for prompts", () => {
  it("says what a note stands for", () => {
    expect(kindText(note("Προσοχή"))).toBe("note");
    expect(kindText(note("κρεβάτι"))).toBe("bed 2 × 1.6 m, 0.55 m high");
    expect(kindText({ ...note("x"), kind: "constructor" })).toBe("constructor");
  });

  it("lists the notes with their place, size and established look", () => {
    const established = { name: "oak table", material: "oak", imageId: "I1", at: "" };
    const notes = [
      note(" Προσοχή "),
      { ...note("αυλός", -3), storey: 4, kind: "generic", placeholder: true },
      { ...note("τραπέζι"), look: "plain", established },
    ];
    expect(annotationsSummary(notes, HOUSE, true)).toBe(
      `USER NOTES PINNED ON THE MODEL (mandatory):
#1 [Ισόγειο, Καθιστικό] at (2.00, 2.00) z=1 m: «Προσοχή» (note)
#2 [storey 4] at (-3.00, 2.00) z=1 m: «αυλός» (an object of no listed kind: it is exactly what the words say, placeholder 0.4×0.4×0.4 m, drawn as a plain volume: describe the real object, never a box)
#3 [Ισόγειο, Καθιστικό] at (2.00, 2.00) z=0 m: «τραπέζι» (table, placeholder 1.6×0.9×0.75 m) — established by image I1: oak table, oak`,
    );
    expect(annotationsSummary([], HOUSE)).toBe("");
  });
});
