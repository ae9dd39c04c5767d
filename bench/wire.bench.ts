import { joinFrames, pack, sendInFrames, unpack } from "../src/shared/channels/wire";
import type { Benches } from "./bench";

const project = JSON.stringify({ renders: Array.from({ length: 40 }, () => "A".repeat(1_000_000)) });

/** What an autosave of 40 MB costs on its way, beside quoting the text once more. */
export default {
  "A project of 40 MB through the wire's two ends": {
    run: () =>
      new Promise((resolve) => {
        sendInFrames(
          pack([1, "snap:autosave", project]),
          joinFrames((message) => resolve(unpack(message))),
        );
      }),
    yardstick: () => JSON.parse(JSON.stringify(project)),
    bar: 1,
  },
} satisfies Benches;
