/*
 * Tests how answer keys and labels are built for one floor and for two, using floors that hold
 * nothing but what the function reads.
 */
import { expect, it } from "vitest";
import type { Floor } from "../../../shared/project/project";
import { questionsOf } from "./questions";

/**
 * Both floors ask the same q0, so only the floor id can keep their answers apart.
 */
const floor = (id: string, name: string) =>
  ({ id, name, interpretation: { questions: [{ id: "q0", label: "Ύψος;", type: "number" }] } }) as unknown as Floor;

it("keys an answer by its question, and by its floor once there are several", () => {
  const asked = (...floors: Floor[]) => questionsOf(floors).map(({ key, label }) => `${key} ${label}`);
  expect(asked(floor("f1", "Ισόγειο"))).toEqual(["q0 Ύψος;"]);
  expect(asked(floor("f1", "Ισόγειο"), floor("f2", "Σοφίτα"))).toEqual([
    "f1:q0 [Ισόγειο] Ύψος;",
    "f2:q0 [Σοφίτα] Ύψος;",
  ]);
});
