import { readFile } from "node:fs/promises";
import { extname, join, sep } from "node:path";
import { STORED_ANSWERS } from "../../shared/channels/storedAnswer";
import type { Answers } from "./answers";
import type { ShellPlan } from "./shell";

export interface PageFile {
  headers: Record<string, string>;
  bytes: Uint8Array;
}

interface Found {
  type: string;
  bytes: Uint8Array;
}

const TYPES: Record<string, string> = {
  ".html": "text/html; charset=utf-8",
  ".js": "text/javascript; charset=utf-8",
  ".css": "text/css; charset=utf-8",
  ".json": "application/json",
  ".svg": "image/svg+xml",
  ".png": "image/png",
  ".jpg": "image/jpeg",
  ".webp": "image/webp",
  ".woff2": "font/woff2",
  ".wasm": "application/wasm",
};

/**
 * A project may be a stranger's: what the page loads is its own, and no address in it tells who opens it. Only pictures
 * may come from a few known places.
 */
const OWN = ["'self'", "data:", "blob:"];

/**
 * For every file: a worker, which reads what strangers made, is bound by the policy that its own script comes with. A
 * development server tells the page of changes over a socket of its own.
 */
function policyFor({ devAddress, pictureSites }: ShellPlan["page"]): string {
  const pictures = ["img-src", ...OWN, ...pictureSites];
  const connections = [
    "connect-src",
    ...OWN,
    ...(devAddress ? [new URL(devAddress).origin.replace("http", "ws")] : []),
  ];
  // No page may show this one in a frame.
  return [pictures, connections, ["frame-ancestors", "'none'"]].map((sources) => sources.join(" ")).join("; ");
}

/** Where the shell has its own things for the page: no file of the page is called so. */
const SHELL_SCRIPTS = "/~/";

/**
 * The page as both shells hand it out: its files, with the shell's script before the page's own code, and the large
 * answers to its requests. Null for what isn't there.
 */
export function pageFiles(
  page: ShellPlan["page"],
  shellScript: string,
  stored: Answers["stored"],
): (address: string) => Promise<PageFile | null> {
  const ownPage = (path: string) => (page.devAddress ? fetched(page.devAddress, path) : fileIn(page.folder, path));
  const policy = policyFor(page);
  const withScript = (file: Found): Found => ({
    type: file.type,
    bytes: Buffer.from(
      Buffer.from(file.bytes)
        .toString()
        .replace("<head>", `<head><script type="module" src="${SHELL_SCRIPTS}${shellScript}"></script>`),
    ),
  });

  const find = async (address: string): Promise<Found | null> => {
    const { pathname, search } = new URL(address, "http://page");
    if (pathname.startsWith(STORED_ANSWERS)) {
      const answer = stored(pathname.slice(STORED_ANSWERS.length));
      return answer && { type: TYPES[".json"], bytes: new Uint8Array(await answer.arrayBuffer()) };
    }
    if (pathname.startsWith(SHELL_SCRIPTS)) return fileIn(page.shellScripts, pathname.slice(SHELL_SCRIPTS.length));
    const file = await ownPage(pathname === "/" ? "/index.html" : pathname + search);
    return file && pathname === "/" ? withScript(file) : file;
  };

  return async (address) => {
    const found = await find(address);
    const headers = { "Content-Type": found?.type ?? "", "Content-Security-Policy": policy };
    return found && { headers, bytes: found.bytes };
  };
}

async function fileIn(folder: string, path: string): Promise<Found | null> {
  const file = join(folder, decodeURIComponent(path));
  if (!file.startsWith(folder + sep)) return null;
  const bytes = await readFile(file).catch(() => null);
  return bytes && { type: TYPES[extname(file)] ?? "application/octet-stream", bytes };
}

async function fetched(server: string, path: string): Promise<Found | null> {
  const response = await fetch(new URL(path, server));
  if (!response.ok) return null;
  const type = response.headers.get("content-type") ?? "application/octet-stream";
  return { type, bytes: new Uint8Array(await response.arrayBuffer()) };
}
