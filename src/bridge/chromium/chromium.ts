import type { PathQuestion } from "../../shared/channels/window";
import { makeBridge } from "../transport";
import type { Ask } from "./ask";
import { element } from "./element";
import { listenForKeys } from "./keys";
import { menuBar } from "./menuBar";
import { openMenus } from "./openMenus";
import { keepPageInWindow } from "./pageGuard";
import { askForPaths } from "./pathDialog";
import { openSocket } from "./socket";
import css from "./window.css?inline";

/** Makes a desktop window of a browser's: the bridge to the host, a menu bar and dialogs that choose paths. */
const socket = openSocket();
Object.assign(window, makeBridge(socket));

const ask = ((channel, ...args) => socket.request(channel, args)) as Ask;
keepPageInWindow((address) => void ask("window:openInBrowser", address).catch(() => {}));

const host = element("div");
const place = host.attachShadow({ mode: "open" });
place.append(element("style", {}, css));
document.addEventListener("DOMContentLoaded", () => document.body.prepend(host));

socket.listen("window:choose", async (payload) => {
  const question = payload as PathQuestion;
  await ask("window:chosen", question.id, await askForPaths(question, ask, place));
});

const { menus, own } = openMenus(await ask("window:menu"), ask, place);
/** A desktop's own dialog keeps the menu and its keys from the window behind it. */
const isAsking = () => place.querySelector("dialog") !== null;
place.append(menuBar(menus, isAsking));
listenForKeys(own, isAsking);
