export interface Tag {
  /** Lower case. */
  name: string;
  /** As it stands in the page. */
  text: string;
  attributes: ReadonlyMap<string, string>;
  /** Where the page goes on behind it. */
  end: number;
}

const NAME = /[a-z][a-z0-9]*/iy;
/** A value ends at the mark that opened it. */
const ATTRIBUTE = /[\s/]*([^\s=>/]+)(?:\s*=\s*(?:"([^"]*)"|'([^']*)'|([^\s>]*)))?/y;

/** The tags of some names, in one walk over the page: a pattern over all of it can take minutes on a hostile one. */
export function tagsIn(html: string, names: readonly string[]): Tag[] {
  const tags: Tag[] = [];
  for (let at = html.indexOf("<"); at >= 0; at = html.indexOf("<", at)) {
    const name = match(NAME, html, at + 1)?.[0].toLowerCase() ?? "";
    if (!names.includes(name)) {
      at++;
      continue;
    }
    const attributes = new Map<string, string>();
    let end = at + 1 + name.length;
    for (let found = match(ATTRIBUTE, html, end); found; found = match(ATTRIBUTE, html, end)) {
      const [, key, inDouble, inSingle, bare] = found;
      const lower = key.toLowerCase();
      if (!attributes.has(lower)) attributes.set(lower, inDouble ?? inSingle ?? bare ?? "");
      end = ATTRIBUTE.lastIndex;
    }
    tags.push({ name, text: html.slice(at, end), attributes, end });
    at = end;
  }
  return tags;
}

function match(pattern: RegExp, text: string, at: number): RegExpExecArray | null {
  pattern.lastIndex = at;
  return pattern.exec(text);
}

/** What the page says of itself under the first of the names that says anything. */
export function meta(tags: readonly Tag[], names: readonly string[]): string | undefined {
  for (const name of names) {
    const found = tags.find(({ name: tag, attributes }) => {
      const isNamed = [attributes.get("property"), attributes.get("name")].some((own) => own?.toLowerCase() === name);
      return tag === "meta" && isNamed && attributes.get("content")?.trim();
    });
    if (found) return decodeEntities((found.attributes.get("content") as string).trim());
  }
  return undefined;
}

const ENTITIES: Readonly<Record<string, string>> = {
  "&amp;": "&",
  "&quot;": '"',
  "&apos;": "'",
  "&lt;": "<",
  "&gt;": ">",
  "&nbsp;": " ",
};

/** In one pass: an escaped entity stays a text. */
export const decodeEntities = (text: string): string =>
  text.replace(/&(?:amp|quot|apos|lt|gt|nbsp|#(\d+));/g, (entity, digits?: string) => {
    if (!digits) return ENTITIES[entity];
    const code = Number(digits);
    return code <= 0x10ffff ? String.fromCodePoint(code) : entity;
  });
