/**
 * A text too long to be made, sent or held at once, as that of a project with its drawings and images. The page gives it
 * as a generator of its pieces; the host's work reads them one by one.
 */
export type TextPieces = Iterable<string> | AsyncIterable<string>;

/** Characters of a piece, so that it goes in one frame: the page is held up by each for a millisecond or so. */
export const PIECE_LENGTH = 60_000;

/** Stands in the request for a text whose pieces follow on this channel: (id, piece), (id) at its end, (id, null, error). */
export interface PiecesFollow {
  piecesOf: string;
}
export const PIECES = "text:pieces";
