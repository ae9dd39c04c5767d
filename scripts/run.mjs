import { spawn } from "node:child_process";
import { fileURLToPath } from "node:url";

export const root = fileURLToPath(new URL("..", import.meta.url));

/** Runs a program in the project's folder and answers its exit code. */
export function run(program, args, { quiet = false, env = process.env } = {}) {
  return new Promise((resolve) => {
    const child = spawn(program, args, {
      cwd: root,
      env,
      stdio: quiet ? "ignore" : "inherit",
      // npm is a script on Windows.
      shell: process.platform === "win32" && program === "npm",
    });
    // Ctrl+C reaches the program by itself; this process ends with it, not before.
    process.on("SIGINT", () => {});
    process.on("SIGTERM", () => child.kill());
    child.on("error", () => resolve(127)).on("exit", (code) => resolve(code ?? 1));
  });
}
