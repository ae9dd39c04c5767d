import type { DxfModel } from "../../shared/dxf/model";
import type { FloorDrawing } from "../../shared/project/readFloor";

/** What crosses from the worker: the drawing without its long lists, then pieces of them, then null. */
export type DrawingMessage = FloorDrawing | { list: number; items: unknown[] } | null;

/** As many entities as the page unpacks between two frames. */
const PIECE = 2000;

/**
 * Takes a drawing apart for its way to the page. Unpacking one large message would hold up the window as long as
 * reading the drawing there.
 */
export function* takeApart(drawing: FloorDrawing): Generator<DrawingMessage> {
  const lists = longLists(drawing.dxf).map((list) => list.splice(0));
  yield drawing;
  for (const [list, items] of lists.entries()) {
    for (let at = 0; at < items.length; at += PIECE) yield { list, items: items.slice(at, at + PIECE) };
  }
  yield null;
}

/** Takes one message after the other; answers the drawing once it is whole. */
export function putTogether(): (message: DrawingMessage) => FloorDrawing | null {
  let drawing: FloorDrawing;
  let lists: unknown[][];
  return (message) => {
    if (!message) return drawing;
    if ("dxf" in message) {
      drawing = message;
      lists = longLists(drawing.dxf);
    } else lists[message.list].push(...message.items);
    return null;
  };
}

/** The lists that grow with a drawing, always in the same order. */
const longLists = ({ entities, texts, dimensions, blocks }: DxfModel): unknown[][] => [
  entities,
  texts,
  dimensions,
  ...Object.values(blocks).map((block) => block.entities),
];
