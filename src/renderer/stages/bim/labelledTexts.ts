import type { Space } from "../../../shared/bim/model";
import type { PointMap } from "../../../shared/bim/plan/flatten";
import { spaceAround } from "../../../shared/bim/spaces";
import type { TextEntity } from "../../../shared/dxf/model";
import { cleanRoomName } from "../../../shared/dxf/roomNames";
import type { Interpretation } from "../../../shared/interpretation/record";

/**
 * A test for the drawing's own names of the rooms: the model's labels say the same there, with the areas. Where the user
 * has given a room another name, the old one goes.
 */
export function labelledTexts(
  spaces: readonly Space[],
  { rooms, overrides }: Pick<Interpretation, "rooms" | "overrides">,
  toModel: PointMap,
): (text: TextEntity) => boolean {
  const names = new Set([...spaces, ...rooms].flatMap(({ name }) => piecesOf(name)));
  const given = new Set(overrides?.roomNames.map(({ name }) => name));
  return ({ text, position }) => {
    const name = [text.trim(), cleanRoomName(text)].find((one) => names.has(one));
    const room = name !== undefined && spaceAround(spaces, toModel(position));
    return !!room && (piecesOf(room.name).includes(name) || given.has(room.name));
  };
}

/** A drawing may write "ENGINE ROOM" as two texts, in one line or in two. */
const piecesOf = (name: string): string[] => [
  name,
  ...name.split("\n"),
  ...name.split(/\s+/).filter((word) => /\p{L}{2}/u.test(word)),
];
