import { beforeEach, expect, test } from "vitest";
import type { Annotation } from "../../../shared/bim/annotation";
import { house } from "../../../shared/scene/fixtures/house";
import { open } from "../fixtures/opened";
import { store } from "../store";

beforeEach(() => open({ bim: house() }));

const add = (text: string, position: [number, number] = [3, 4]) =>
  store().addAnnotation(0, position, text) as Annotation;
const noteOf = (id: string) => store().project.annotations.find((note) => note.id === id) as Annotation;
const change = ({ id }: Annotation, patch: Partial<Annotation>) => {
  store().updateAnnotation(id, patch);
  return noteOf(id);
};

test("a note goes to the storey that has a room under the click", () => {
  const bim = house();
  open({ bim: { ...bim, spaces: bim.spaces.filter(({ storey }) => storey === 1) } });
  expect(store().addAnnotation(0, [2, 6], "κρεβάτι")).toMatchObject({ storey: 1, room: "Παιδικό", kind: "bed" });
  expect(store().addAnnotation(0, [50, 50], "δέντρο")).toMatchObject({ storey: 0 });
  expect(store().addAnnotation(0, [2, 6], "  ")).toBeNull();
  expect(store().addObject(0, [2, 6], "note", "x")).toBeNull();
  expect(store().addObject(0, [2, 6], "lamp", "ό,τι να 'ναι")).toMatchObject({
    placeholder: true,
    z: 2,
    size: { w: 0.5 },
  });
  open();
  expect(store().addAnnotation(0, [0, 0], "τζάκι")).toBeNull();
});

test("a moved object turns with its wall until the user has turned it", () => {
  const sofa = add("καναπές", [3, 7.5]);
  expect(sofa).toMatchObject({ rotationDeg: 180, room: "ΣΑΛΟΝΙ" });
  expect(change(sofa, { position: [0.5, 4] })).toMatchObject({ rotationDeg: -90 });
  expect(change(sofa, { position: [9, 5] })).toMatchObject({ rotationDeg: null, room: "Κουζίνα" });
  expect(change(sofa, { position: [11.5, 6] })).toMatchObject({ rotationDeg: 90 });
  change(sofa, { rotationDeg: 30 });
  expect(change(sofa, { position: [3, 7.5] })).toMatchObject({ rotationDeg: 30 });
  expect(change(sofa, { position: [-50, 0] })).not.toHaveProperty("room");
});

test("new words make a new object, and leave what the user has set", () => {
  const plain = add("κάτι");
  expect(change(plain, { text: "καναπές" })).toMatchObject({ kind: "sofa", placeholder: true, size: { w: 2.2 } });

  const lamp = add("φωτιστικο");
  change(lamp, { z: 2.4 });
  change(lamp, { placeholder: false });
  expect(change(lamp, { text: "φωτιστικό" })).toMatchObject({ kind: "lamp", z: 2.4, placeholder: false });

  const bed = add("κρεβάτι");
  change(bed, { size: { w: 2, d: 0.9, h: 0.5 } });
  expect(change(bed, { text: "καναπές" })).toMatchObject({ kind: "bed", size: { d: 0.9 } });

  const dressed = add("τραπέζι");
  change(dressed, { look: "plain" });
  expect(change(dressed, { text: "καναπές" })).toMatchObject({ kind: "table" });
  expect(change(add("κάτι"), { text: "καναπές", z: 1, size: { w: 1, d: 1, h: 1 } })).toMatchObject({
    z: 1,
    size: { w: 1 },
  });
});

test("a room's sheet replaces only what the sheet had placed there", () => {
  const note = (id: string, room: string, source?: "sheet") => ({ id, room, source }) as Annotation;
  open({ bim: house(), annotations: [note("mine", "Α"), note("old", "Α", "sheet"), note("other", "Β", "sheet")] });
  store().replaceSheetAnnotations("Α", [note("new", "Α", "sheet")]);
  expect(store().project.annotations.map(({ id }) => id)).toEqual(["mine", "other", "new"]);
  const steps = store().history.length;
  store().setAnnotationEstablished("mine", { name: "τζάκι", imageId: "AI1", at: "" });
  expect(noteOf("mine").established?.imageId).toBe("AI1");
  store().setAnnotationEstablished("mine", null);
  expect(noteOf("mine")).not.toHaveProperty("established");
  expect(store().history).toHaveLength(steps);
});
