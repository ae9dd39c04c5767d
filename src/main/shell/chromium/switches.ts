import type { ShellPlan } from "../shell";

const QUIET = [
  "no-first-run",
  "no-default-browser-check",
  "hide-crash-restore-bubble",
  "disable-background-networking",
  "disable-component-update",
  "disable-sync",
  "disable-quic",
  "disable-extensions",
  // Else Linux desktops ask for the password of their keyring.
  "password-store=basic",
  "force-dark-mode",
  "lang=el",
];

/** How the browser is started: an application window with a profile of its own, steered over pipes. */
export function browserSwitches(
  { engineSwitches, window }: ShellPlan,
  profile: string,
  more: readonly string[],
): string[] {
  return joinFeatures([
    ...engineSwitches.map(([name, value]) => (value === undefined ? name : `${name}=${value}`)),
    ...QUIET,
    ...more,
    // Other users can read this line, so it opens an empty window: the page's address comes over the pipe.
    `app=data:text/html,<body style=background:${encodeURIComponent(window.background)}>`,
    `window-size=${window.width},${window.height}`,
    `user-data-dir=${profile}`,
    "remote-debugging-pipe",
    // Root has no sandbox, and needs no bar in the window that says so.
    ...(process.getuid?.() === 0 ? ["no-sandbox", "test-type"] : []),
  ]).map((text) => `--${text}`);
}

/** Of several feature lists the browser heeds only the last. */
export function joinFeatures(switches: readonly string[]): string[] {
  const lists = new Map<string, string[]>();
  const others = switches.filter((text) => {
    const [, name = "", features = ""] = /^((?:en|dis)able-features)=(.*)$/.exec(text) ?? [];
    if (name) lists.set(name, [...(lists.get(name) ?? []), ...features.split(",")]);
    return !name;
  });
  return [...others, ...[...lists].map(([name, features]) => `${name}=${[...new Set(features)].join(",")}`)];
}
