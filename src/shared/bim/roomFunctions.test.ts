import { expect, it } from "vitest";
import { type RoomFunction, roomFunctionHint, roomFunctionOf } from "./roomFunctions";

it.each<[RoomFunction, string]>([
  ["living-kitchen", "ΣΑΛΟΝΙ - ΚΟΥΖΙΝΑ|Open plan|Ενιαίος χώρος"],
  ["kitchen", "Κουζίνα|ΚΟΥΖΙΝΑ"],
  ["living", "Σαλόνι|ΣΑΛΑ|Καθιστικό|Living"],
  ["master-bedroom", "ΚΥΡΙΟ ΥΠΝΟΔΩΜΑΤΙΟ|Master bedroom με μπάνιο"],
  ["kids-bedroom", "Παιδικό"],
  ["guest-bedroom", "ΞΕΝΩΝΑΣ"],
  ["bedroom", "Υ/Δ 2|ΥΠΝΟΔΩΜΑΤΙΟ 2|Υπν. 1"],
  ["wc", "WC|W.C.|WC ΞΕΝΩΝ|Τουαλέτα"],
  ["bathroom", "Λουτρό|Master bathroom|Γονικό μπάνιο|Παιδικό μπάνιο"],
  ["closet", "Εντοιχισμένη ντουλάπα|W.I.C."],
  ["storage", "Αποθήκη|Απoθήκη"],
  ["stair", "Σκάλα|ΚΛΙΜΑΚΟΣΤΑΣΙΟ"],
  ["hall", "Χωλ|Hall|Είσοδος"],
  ["corridor", "Διάδρομος|ΔΙΑΔΡΟΜΟΣ|Hallway"],
  ["veranda", "Μπαλκόνι|Ταράτσα|Pergola"],
  ["utility", "Λεβητοστάσιο"],
  ["basement", "Υπόγειο"],
  ["kitchen", "COZINHA|Küche|КУХНЯ|全日厨房"],
  ["bedroom", "Suíte|BED_1|СПАЛЬНЯ|Yatak odası"],
  ["living", "SALA DE TV|Drawing room|ГОСТИНАЯ"],
  ["other", "Χώρος 3| |"],
])("tells %s from %s", (expected, names) => {
  expect(names.split("|").map(roomFunctionOf)).toEqual(names.split("|").map(() => expected));
});

it("reads accents that are stored as characters of their own", () => {
  expect(roomFunctionOf("Κουζίνα".normalize("NFD"))).toBe("kitchen");
  expect(roomFunctionHint(roomFunctionOf(undefined))).toBe("furnish according to the name and the user notes");
});
