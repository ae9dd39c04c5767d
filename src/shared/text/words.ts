import { withoutAccents } from "./withoutAccents";

/**
 * The words of a name from a file, in small letters, without accents and with one blank between them, as the patterns of
 * word lists expect them: "BedroomWall_01" has the words "bedroom wall 01".
 */
export const wordsOf = (name: string): string =>
  (
    withoutAccents(name)
      .replace(/(\p{Ll})(?=\p{Lu})/gu, "$1 ")
      .toLowerCase()
      .match(/\p{L}+|\p{N}+/gu) ?? []
  ).join(" ");
