/**
 * How values cross between page and host: one text, a line of lengths and then the values behind each other.
 * Texts go as they are, so that a project of 200 MB that is already text isn't quoted a second time; everything
 * else goes as JSON. An absent value stays absent.
 */
export function pack(values: readonly unknown[]): string {
  const lengths: string[] = [];
  const parts: string[] = [];
  for (const value of values) {
    const part = typeof value === "string" ? value : (JSON.stringify(value) as string | undefined);
    if (part === undefined) {
      lengths.push("-");
      continue;
    }
    lengths.push((typeof value === "string" ? "t" : "j") + part.length);
    parts.push(part);
  }
  return `${lengths.join(" ")}\n${parts.join("")}`;
}

export function unpack(message: string): unknown[] {
  const head = message.indexOf("\n");
  if (head <= 0) return [];
  let at = head + 1;
  return message
    .slice(0, head)
    .split(" ")
    .map((length) => {
      if (length === "-") return undefined;
      const part = message.slice(at, at + Number(length.slice(1)));
      at += part.length;
      return length[0] === "t" ? part : JSON.parse(part);
    });
}
