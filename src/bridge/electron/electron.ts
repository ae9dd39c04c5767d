import { pack, unpack } from "../../shared/channels/wire";
import { subscriptions } from "../subscriptions";
import { makeBridge } from "../transport";
import type { ElectronWire } from "./preload";

/**
 * Builds the bridge in the page's own world: a record becomes text here, and only the text is copied on its way to
 * the host.
 */
const { tirvaWire } = window as unknown as { tirvaWire: ElectronWire };
const { listen, tell } = subscriptions();
tirvaWire.listen((message) => {
  const [channel, payload] = unpack(message);
  tell(channel as string, payload);
});

Object.assign(
  window,
  makeBridge({
    async request(channel, args) {
      const [ok, value] = unpack(await tirvaWire.request(pack([channel, ...args]).join("")));
      if (ok) return value;
      throw new Error(value as string);
    },
    listen,
    pathOf: tirvaWire.pathOf,
  }),
);
