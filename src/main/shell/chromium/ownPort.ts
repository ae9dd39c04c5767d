import type { Server as HttpServer } from "node:http";
import { type AddressInfo, createServer, type Server } from "node:net";

/**
 * One free port for both addresses of this machine, IPv4 and IPv6: a browser that looks for a name of this machine asks
 * at either, and another user's program mustn't answer at the other one. Answers what closes both.
 */
export async function listenOnOwnPort(server: HttpServer): Promise<{ port: number; close(): void }> {
  const twin = createServer((socket) => server.emit("connection", socket));
  for (;;) {
    await listen(server, 0, "127.0.0.1");
    const { port } = server.address() as AddressInfo;
    const fault = await listen(twin, port, "::1").catch((error: NodeJS.ErrnoException) => error.code);
    // Any other fault means that this machine has no IPv6.
    if (fault !== "EADDRINUSE") {
      const close = () => {
        server.close();
        if (twin.listening) twin.close();
      };
      return { port, close };
    }
    await new Promise((closed) => server.close(closed));
  }
}

const listen = (server: Server, port: number, host: string): Promise<undefined> =>
  new Promise((resolve, reject) => {
    server.once("error", reject).listen(port, host, () => {
      server.off("error", reject);
      resolve(undefined);
    });
  });
