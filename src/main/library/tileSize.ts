/** Width and height of one tile as a file tells them, metres; a side that is no length counts as 1. */
export function tileSize(told: unknown): [number, number] | undefined {
  const metres = (side: unknown) => Number(side) || 1;
  return Array.isArray(told) && told.length === 2 ? [metres(told[0]), metres(told[1])] : undefined;
}
