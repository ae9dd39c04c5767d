/*
 * Pins how malformed backend answers are reduced before a screen shows them: a wrongly typed field
 * disappears, while a negative amount in the history and an unlisted field such as `more` pass.
 */
import { expect, it } from "vitest";
import { connectedStatus, creditsIn } from "./accountStatus";

it("passes on nothing of an odd answer that a screen couldn't show", () => {
  const entry = { at: "2027-01-01", credits: -5, type: "charge" };
  expect(creditsIn({ balance: 5, history: [entry], more: 1 })).toEqual({ balance: 5, history: [entry], more: 1 });
  expect(creditsIn({ balance: "5", held: {}, expiresAt: 3, history: [null] })).toEqual({});
  expect(connectedStatus({ email: {}, plan: ["x"], active: true, credits: "many" })).toMatchObject({
    email: undefined,
    plan: undefined,
    credits: undefined,
  });
});
