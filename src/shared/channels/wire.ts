/**
 * How values cross between page and host: a line of lengths and then the values behind each other. Texts go as they
 * are, so that a project of 200 MB that is already text isn't quoted a second time; everything else goes as JSON. An
 * absent value stays absent. The parts belong behind each other; nobody has to join them to send them.
 */
export function pack(values: readonly unknown[]): string[] {
  const parts: string[] = [];
  const lengths = values.map((value) => {
    const part = typeof value === "string" ? value : (JSON.stringify(value) as string | undefined);
    if (part === undefined) return "-";
    parts.push(part);
    return (typeof value === "string" ? "t" : "j") + part.length;
  });
  return [`${lengths.join(" ")}\n`, ...parts];
}

export function unpack(message: string): unknown[] {
  let at = message.indexOf("\n") + 1;
  return message
    .slice(0, at - 1)
    .split(" ")
    .map((length) => {
      if (length === "-") return undefined;
      const part = message.slice(at, at + Number(length.slice(1)));
      at += part.length;
      return length[0] === "t" ? part : JSON.parse(part);
    });
}

/** For larger messages a browser takes fresh memory from the system each time, which costs many times their sending. */
const FRAME = 64_000;

/** Sends the parts in frames that begin with "+", the last one with "."; `joinFrames` puts them together again. */
export function sendInFrames(parts: readonly string[], send: (frame: string) => void): void {
  let frame = "";
  for (const part of parts) {
    for (let from = 0, to = 0; from < part.length; from = to) {
      if (frame.length >= FRAME) {
        send(`+${frame}`);
        frame = "";
      }
      to = endOfFrame(part, from + FRAME - frame.length);
      frame += part.slice(from, to);
    }
  }
  send(`.${frame}`);
}

/** The two halves of a letter beyond the first 65536 stay together. */
const endOfFrame = (text: string, at: number): number =>
  at < text.length && (text.charCodeAt(at - 1) & 0xfc00) === 0xd800 ? at + 1 : at;

export function joinFrames(receive: (message: string) => void): (frame: string) => void {
  let frames: string[] = [];
  return (frame) => {
    frames.push(frame.slice(1));
    if (frame[0] === "+") return;
    const message = frames.join("");
    frames = [];
    receive(message);
  };
}
