import { spawn } from "node:child_process";

/** A program that hasn't failed by then is showing the page; some stay until their window closes. */
const FAILS_WITHIN_MS = 2000;

/** Hands an address that has been tested to the system's own browser or mail program. */
export function openLink(address: string): Promise<void> {
  const [program = "", ...args] = OPENERS[process.platform] ?? ["xdg-open"];
  return new Promise((resolve, reject) => {
    const failed = () => reject(new Error(`Ο σύνδεσμος δεν άνοιξε. Άνοιξέ τον σε έναν browser: ${address}`));
    const opener = spawn(program, [...args, address], { stdio: "ignore", detached: true });
    opener.once("error", failed).once("exit", (code) => (code ? failed() : resolve()));
    opener.unref();
    setTimeout(resolve, FAILS_WITHIN_MS).unref();
  });
}

const OPENERS: Partial<Record<NodeJS.Platform, string[]>> = {
  win32: ["rundll32", "url.dll,FileProtocolHandler"],
  darwin: ["open"],
};
