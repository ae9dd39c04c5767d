/** What stops the reading of a value, an object or a whole file. */
export class DwgParseError extends Error {}
