/*
 * Checks how answers of the assistant are cleaned before they reach a scene, a critique, the
 * building's measures or a sheet, and what the prompts for images and chat contain. The cases
 * share a small library with one sky and one texture set, and take complete requests from the
 * fixtures. Many inputs mix good and bad fields on purpose, so that a test shows both what is
 * dropped and that its neighbours survive.
 */
import { describe, expect, it } from "vitest";
import type { ChatRequest } from "../../shared/ai/chat";
import type { ImagePromptRequest } from "../../shared/ai/images";
import { systemOf, turnsOf } from "./chat";
import { FULL, PIXEL } from "./fixtures/requests";
import { questionOf } from "./imagePrompt";
import { cleanParamsPatch } from "./paramsPatch";
import { cleanCritique } from "./renderCritique";
import {
  cleanScenePatch,
  EMPTY_LIBRARY,
  resolveEnvironmentPatch,
  resolveLibraryChoices,
  type SceneLibrary,
} from "./scenePatch";
import { cleanSheet, sheetToolFor } from "./sheetExtraction";

/**
 * The count of 2 is what the prompt reports, apart from the length of `textureSets`. The set has
 * no `libraryKey`, so it is found by the part of the key after the colon.
 */
const library: SceneLibrary = {
  materials: { count: 2, lines: "bricks: ambientcg:Bricks075A*" },
  skyList: "dusk (sunset)",
  skies: [{ id: "dusk", name: "Dusk", gr: "Σούρουπο", path: "/skies/dusk.hdr" }],
  textureSets: [{ id: "Bricks075A", name: "Τούβλα", size: [2, 2] }],
};

describe("a scene's patch", () => {
  it("loses what doesn't fit the scene, field by field", () => {
    // Holds all six fields that a room's floor must have, so it passes as a whole material.
    const floor = {
      name: "Δρυς",
      baseColor: "#aa8855",
      roughness: 0.6,
      metalness: 0,
      pattern: "planks",
      patternScale: 1,
    };
    // Numbers written as text, an unknown slot such as `moon`, a position of two numbers and a
    // camera without an id all go. A room may be called "constructor", which must be treated as a
    // plain name. The floor of WC is dropped because a room's floor is replaced whole and this one
    // has just a colour.
    expect(
      cleanScenePatch({
        materials: { floor: { roughness: "0.5", baseColor: "#fff", textureSet: "mine" }, moon: floor },
        spaceFloorOverrides: { constructor: floor, WC: { baseColor: "#fff" } },
        exposure: "1.2",
        night: true,
        context: { people: 2, trees: "yes" },
        cameras: [{ id: "int-1", position: [1, 2], fov: 60 }, { name: "no id" }],
        environment: { hdriPath: "/etc/passwd", intensity: 1.5 },
        colour: "red",
      }),
    ).toEqual({
      materials: { floor: { baseColor: "#fff" } },
      spaceFloorOverrides: { constructor: floor },
      night: true,
      context: { people: 2 },
      cameras: [{ id: "int-1", fov: 60 }],
      environment: { intensity: 1.5 },
    });
  });

  // Four paths: a known sky becomes its file and Greek name; null asks for the analytic sky and
  // gets the default intensity 1 and rotation 0; an unknown sky drops the environment; without
  // `hdri` the environment passes unchanged.
  it.each([
    [
      { hdri: "dusk", intensity: 0.8 },
      { hdriPath: "/skies/dusk.hdr", hdriName: "Σούρουπο (Poly Haven)", intensity: 0.8 },
    ],
    [{ hdri: null }, { hdriPath: null, intensity: 1, rotationDeg: 0, sunFromHdri: true }],
    [{ hdri: "mars" }, undefined],
    [{ intensity: 2 }, { intensity: 2 }],
  ])("looks up the sky %o", (environment, found) => {
    const patch = resolveEnvironmentPatch({ exposure: 1, environment }, library.skies);
    expect(patch).toMatchObject(found ? { exposure: 1, environment: found } : { exposure: 1 });
    // `toMatchObject` lets extra fields pass, so the absence of an environment needs its own
    // check.
    expect("environment" in patch).toBe(Boolean(found));
  });

  it("puts the textures of this machine on the library's materials", () => {
    const { current } = FULL["claude:artDirect"];
    const roof = { ...current.materials.roof, library: "ambientcg:Bricks075A", patternScale: 3 };
    const floor = { ...current.materials.floor, library: "ambientcg:Wood1" };
    // `glass` has the same library key as `roof` but isn't in the patch, so it must keep its scale
    // of 3. The roof goes from 3 to 1, because the set found for it has a size of its own.
    const [patch, glass] = [{ materials: { roof, floor } }, { ...roof, textureSet: "" }];
    const setup = resolveLibraryChoices(
      { ...current, materials: { ...current.materials, roof, floor, glass } },
      patch,
      library.textureSets,
    );
    expect(setup.materials).toMatchObject({ roof: { textureSet: "Bricks075A", patternScale: 1 }, floor, glass });
    // The floor's key fits no set on this machine, so it stays without textures.
    expect(setup.materials.floor).not.toHaveProperty("textureSet");
  });
});

it("asks for the floor that the room has", () => {
  const request = FULL["claude:imagePrompt"] as ImagePromptRequest;
  const { floor } = request.setup.materials;
  const marble = { ...floor, name: "Μάρμαρο Θάσου" };
  // Gives the pictured room its own marble and another room the general floor, so the question has
  // to pick by the room's name.
  const setup = { ...request.setup, spaceFloorOverrides: { [request.roomInfo?.name ?? ""]: marble, WC: floor } };
  const asked = questionOf({ ...request, setup });
  expect(asked).toContain("FLOOR OF THIS ROOM (authoritative — it wins over the style sheet): Μάρμαρο Θάσου");
  expect(asked).not.toContain(`"floor":{"name":"${floor.name}"`);
});

it("judges with what can be used", () => {
  // An unknown severity falls back to "low", while the bare string isn't a record and is skipped.
  const issues = [{ severity: "awful", description: "σκιές" }, "σκιές"];
  expect(cleanCritique({ issues, adjustments: { environment: { hdri: "mars" } } }, "claude", library)).toEqual({
    ...{ score: 5, summary: "", issues: [{ severity: "low", description: "σκιές" }] },
    ...{ adjustments: null, model: "claude" },
  });
  // A readable score is kept as it came: the schema's range of 1 to 10 isn't applied while
  // cleaning.
  expect(cleanCritique({ score: 11, adjustments: { exposure: 1 } }, "claude", library)).toMatchObject({
    score: 11,
    adjustments: { exposure: 1 },
  });
});

it("reads the building's measures also from text", () => {
  const patch = {
    storeyHeight: "3,20",
    storeys: "two",
    includeColumns: "no",
    roof: { type: "dome", pitchDeg: "30" },
    walls: 2,
  };
  // A decimal comma is understood, so "3,20" gives 3.2. Words such as "two" or "no" give nothing,
  // and the bad roof type doesn't cost the roof its pitch.
  expect(cleanParamsPatch(patch)).toEqual({ storeyHeight: 3.2, roof: { pitchDeg: 30 } });
  // One unreadable height discards the whole list, not just that entry.
  expect(cleanParamsPatch({ storeyHeights: [3, "high"] })).toEqual({});
});

describe("a sheet", () => {
  const inside = FULL["claude:extractSheet"];
  const old = { name: "κρεβάτι", placement: "" };
  const existing = { room: "ΣΑΛΟΝΙ", fromImageIds: ["AI1"], items: [old], materials: "oak" };

  it("asks for one part only", () => {
    expect(sheetToolFor(true).input_schema).toMatchObject({ required: ["room"] });
    expect(Object.keys(sheetToolFor(false).input_schema.properties as object)).toEqual(["facades"]);
  });

  it("keeps what the answer doesn't speak of", () => {
    const read = (room: object) => cleanSheet({ room }, { ...inside, existing }, "claude").room;
    // A missing list keeps the old items, whereas the empty list on the next line clears them.
    expect(read({})).toMatchObject({ items: [old], materials: "oak" });
    expect(read({ items: [] })?.items).toEqual([]);
    const items = [{ name: "καναπές", wall: "north", fromNote: 2.6, along: "0.5" }, { placement: "no name" }];
    // The piece without a name is gone, the note's number 2.6 is rounded to 3, and the unknown
    // wall becomes null.
    expect(read({ items })?.items).toEqual([{ name: "καναπές", placement: "", wall: null, fromNote: 3 }]);
    const outside = { ...inside, cameraType: "exterior", existingFacades: { N: "white", S: "grey" } } as const;
    // Façades merge one by one: " blue " is trimmed and replaces grey, while a blank answer leaves
    // white in place.
    expect(cleanSheet({ facades: { S: " blue ", N: " " } }, outside, "claude").facades).toEqual({
      N: "white",
      S: "blue",
    });
  });
});

describe("a turn of the chat", () => {
  const turn = (content: string): ChatRequest => ({
    messages: [{ role: "user", content }],
    stage: "scene",
    context: "",
  });

  it.each([
    ["Άλλαξε το χρώμα του τοίχου", true],
    ["Change the Sky", true],
    ["Πόσους ορόφους έχει;", false],
  ])("lists the library when it is of use: %s", (words, isListed) => {
    expect(systemOf(turn(words), library).includes("MATERIAL LIBRARY (2 CC0 PBR sets")).toBe(isListed);
    // With an empty library, even words that call for the list must not bring up its heading.
    expect(systemOf(turn(words), EMPTY_LIBRARY)).not.toContain("LIBRARY");
  });

  it("lays pictures into the user's last turn, and into no other", () => {
    const asked = turn("Δες");
    const references = [{ label: "Δρυς", target: "" }];
    // The pictures come before the user's words and the references after them. An empty target
    // reads as "all".
    expect(turnsOf({ ...asked, images: [PIXEL], references })).toMatchObject([
      { content: [{ type: "image" }, { text: "Δες" }, { text: "REFERENCE 1: Δρυς — applies to: all" }] },
    ]);
    const answered = [...asked.messages, { role: "assistant" as const, content: "Ναι." }];
    // Here the last turn is the assistant's, so the messages come back unchanged although a
    // picture was given.
    expect(turnsOf({ ...asked, messages: answered, images: [PIXEL] })).toEqual(answered);
  });
});
