/*
 * Runs a real page server on this machine and checks who gets in: a start address works once and
 * hands out a cookie, and later requests need that cookie together with the right host and origin.
 * The second test fills the server with silent connections and checks that it drops most of them
 * yet still answers.
 */
import { once } from "node:events";
import { type IncomingHttpHeaders, request } from "node:http";
import { connect } from "node:net";
import { expect, it, onTestFinished } from "vitest";
import { servePage } from "./pageServer";

async function serve() {
  const server = await servePage({
    file: async () => ({ headers: { "Content-Security-Policy": "img-src 'self'" }, bytes: Buffer.from("page") }),
    reply: async () => [],
    keepDropped: async () => "",
    pageCame: () => {},
    pageLeft: () => {},
  });
  onTestFinished(server.close);
  const start = new URL(server.startAddress());
  // Connects by number and names the host in a header, so no test depends on how the system
  // resolves the name; a caller's own headers override that host.
  const ask = async (path: string, headers: Record<string, string> = {}, address = "127.0.0.1") => {
    const asked = request({ host: address, port: start.port, path, headers: { host: start.host, ...headers } }).end();
    const [response] = await once(asked, "response");
    response.resume();
    return response as { statusCode: number; headers: IncomingHttpHeaders };
  };
  return { start, ask };
}

it("opens to the start address once, under a name that no other port shares", async () => {
  const { start, ask } = await serve();
  expect(start.hostname).toMatch(/^[0-9a-f]{32}\.localhost$/);
  expect(await ask("/")).toMatchObject({ statusCode: 403 });
  // The host is compared before the ticket is deleted, so this refusal leaves the start address
  // usable for the next request.
  expect(await ask(start.pathname, { host: `127.0.0.1:${start.port}` })).toMatchObject({ statusCode: 403 });
  const { statusCode, headers } = await ask(start.pathname);
  expect(statusCode).toBe(303);
  // Without a domain the browser sends it to this name alone.
  expect(headers["set-cookie"]?.[0]).toMatch(/^tirva=\w{64}; HttpOnly; SameSite=Strict; Path=\/$/);
  expect(await ask(start.pathname)).toMatchObject({ statusCode: 403 });

  const cookie = headers["set-cookie"]?.[0].split(";")[0] ?? "";
  const page = await ask("/", { cookie });
  expect(page).toMatchObject({ statusCode: 200, headers: { "content-security-policy": "img-src 'self'" } });
  // The cookie is right here and on the next line; one wrong origin or host is enough for a 403.
  expect(await ask("/", { cookie, origin: "http://127.0.0.1:1" })).toMatchObject({ statusCode: 403 });
  expect(await ask("/", { cookie, host: `127.0.0.1:${start.port}` })).toMatchObject({ statusCode: 403 });
});

it("keeps few connections that show no key, and still answers", async () => {
  const { start, ask } = await serve();
  const idle = Array.from({ length: 200 }, () => connect(Number(start.port), "127.0.0.1").on("error", () => {}));
  let open = idle.length;
  // A socket that nobody reads from doesn't notice that the other side has closed it.
  for (const socket of idle) socket.resume().on("close", () => open--);
  await expect.poll(() => open).toBeLessThanOrEqual(50);
  expect(await ask(start.pathname)).toMatchObject({ statusCode: 303 });
  for (const socket of idle) socket.destroy();
});
