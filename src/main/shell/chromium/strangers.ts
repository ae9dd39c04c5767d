import type { Socket } from "node:net";

const MOST = 50;
const SHOW_KEY_WITHIN_MS = 5000;

/**
 * Connections that haven't shown the key: few, and only for seconds. Each one takes an open file, and some must be left
 * to save the user's work.
 */
export function strangers() {
  const waiting = new Map<Socket, NodeJS.Timeout>();
  const welcome = (socket: Socket) => {
    clearTimeout(waiting.get(socket));
    waiting.delete(socket);
  };
  const turnAway = (socket: Socket) => {
    welcome(socket);
    socket.destroy();
  };
  return {
    came(socket: Socket): void {
      waiting.set(
        socket,
        setTimeout(() => turnAway(socket), SHOW_KEY_WITHIN_MS),
      );
      socket.once("close", () => welcome(socket));
      // The longest there goes first: the user's own browser shows its key at once.
      const [oldest] = waiting.keys();
      if (oldest && waiting.size > MOST) turnAway(oldest);
    },
    welcome,
  };
}
