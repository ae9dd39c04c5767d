import type { PathQuestion, WindowAbout, WindowMenu } from "../../shared/channels/window";
import { makeBridge } from "../transport";
import type { Ask } from "./ask";
import { element } from "./element";
import { menuBar } from "./menuBar";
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

const { menus, about } = (await ask("window:menu")) as { menus: WindowMenu[]; about: WindowAbout };
const edit = (command: string) => () => void document.execCommand(command);
place.append(
  menuBar(menus, {
    run: (id) => void ask("window:run", id),
    roles: {
      cut: { keys: "CmdOrCtrl+X", run: edit("cut") },
      copy: { keys: "CmdOrCtrl+C", run: edit("copy") },
      paste: {
        keys: "CmdOrCtrl+V",
        run: async () => document.execCommand("insertText", false, await navigator.clipboard.readText()),
      },
      selectAll: { keys: "CmdOrCtrl+A", run: edit("selectAll") },
      reload: { keys: "CmdOrCtrl+R", run: () => void ask("window:reload") },
      toggleDevTools: { keys: "CmdOrCtrl+Shift+I", run: () => void ask("window:openDevTools") },
      togglefullscreen: {
        keys: "F11",
        run: () => void (document.fullscreenElement ? document.exitFullscreen() : document.body.requestFullscreen()),
      },
      about: { run: () => showAbout(about) },
      quit: { run: () => void ask("window:quit") },
    },
  }),
);

function showAbout({ name, version, rights, website }: WindowAbout): void {
  const dialog = element(
    "dialog",
    { className: "about", onclose: () => dialog.remove() },
    element("h2", {}, name),
    element("p", {}, `Έκδοση ${version}`),
    element("p", {}, rights),
    element("a", { href: website, target: "_blank" }, website),
    element("form", { method: "dialog" }, element("button", { className: "accept" }, "Εντάξει")),
  );
  place.append(dialog);
  dialog.showModal();
}
