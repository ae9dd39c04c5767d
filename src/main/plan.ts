import { readFileSync } from "node:fs";
import { join, resolve } from "node:path";
import { THUMBNAIL_SITES } from "../shared/library/catalogueSites";
import { catalogueAddress } from "./library/catalogueAccess";
import { TRELVIX_LINKS } from "./promotion/links";
import { loopback } from "./shell/loopback";
import type { ShellPlan } from "./shell/shell";

/** What the shell has to know before its engine starts; `root` holds package.json and what is built. */
export function shellPlan(root: string, env: NodeJS.ProcessEnv): ShellPlan {
  const { version } = JSON.parse(readFileSync(join(root, "package.json"), "utf8")) as { version: string };
  return {
    appId: "gr.trelvix.tirva",
    about: {
      name: "Tirva",
      version,
      rights: "© Trelvix. Με την επιφύλαξη παντός δικαιώματος.",
      website: TRELVIX_LINKS.tirva,
    },
    userData: env.TIRVA_USER_DATA ? resolve(env.TIRVA_USER_DATA) : null,
    // They make the WebGPU back end of the 3D view available.
    engineSwitches: [["enable-unsafe-webgpu"], ["enable-features", "Vulkan,WebGPU"]],
    window: {
      title: "Tirva — 3D κάτοψη · Μοντέλο → Φωτορεαλισμός",
      width: 1500,
      height: 950,
      minWidth: 1100,
      minHeight: 700,
      background: "#14161a",
    },
    page: {
      folder: join(root, "out/page"),
      shellScripts: join(root, "out/bridge"),
      // Another machine must never serve the page: it can read files and spend credits.
      devAddress: loopback(env.TIRVA_PAGE_ADDRESS),
      pictureSites: THUMBNAIL_SITES.map((site) => catalogueAddress(`${site}/`, env)),
    },
  };
}
