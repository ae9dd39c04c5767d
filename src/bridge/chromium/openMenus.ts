import type { WindowAbout, WindowAction, WindowMenu, WindowRequests } from "../../shared/channels/window";
import type { Ask } from "./ask";
import { element } from "./element";
import type { MenuItem, OpenMenu } from "./menuBar";

/**
 * The host's menus with what each entry does here. `own` are the entries whose keys the window has to listen for;
 * the others' keys are the browser's own.
 */
export function openMenus(
  { menus, about, isOurBrowser }: ReturnType<WindowRequests["window:menu"]>,
  ask: Ask,
  place: ParentNode,
): { menus: OpenMenu[]; own: MenuItem[] } {
  const own: MenuItem[] = [];
  const control = (action: WindowAction) => () => void ask("window:control", action);
  const ifOurs = (run: () => void) => (isOurBrowser ? run : undefined);
  const edit = (command: string) => () => void document.execCommand(command);
  const paste = async () => document.execCommand("insertText", false, await navigator.clipboard.readText());

  /**
   * Where only the browser's keys can do something, the menu just tells them: zooming always, and more in a browser
   * that isn't our own. What isn't here belongs to other systems.
   */
  const roles = new Map<string, Omit<MenuItem, "label">>([
    ["about", { run: () => showAbout(about, place) }],
    ["quit", { run: control("quit") }],
    ["cut", { keys: "CmdOrCtrl+X", run: edit("cut") }],
    ["copy", { keys: "CmdOrCtrl+C", run: edit("copy") }],
    ["paste", { keys: "CmdOrCtrl+V", run: paste }],
    ["selectAll", { keys: "CmdOrCtrl+A", run: edit("selectAll") }],
    ["reload", { keys: "CmdOrCtrl+R", run: ifOurs(control("reload")) ?? (() => location.reload()) }],
    ["toggleDevTools", { keys: "CmdOrCtrl+Shift+I", run: ifOurs(control("toggleDevTools")) }],
    ["resetZoom", { keys: "CmdOrCtrl+0" }],
    ["zoomIn", { keys: "CmdOrCtrl++" }],
    ["zoomOut", { keys: "CmdOrCtrl+-" }],
    ["togglefullscreen", { keys: "F11", run: ifOurs(control("togglefullscreen")) }],
  ]);

  const items = ({ entries }: WindowMenu): OpenMenu["items"] =>
    entries.flatMap((entry) => {
      if (entry === "separator") return entry;
      if ("role" in entry) {
        const role = roles.get(entry.role);
        const item = role && { label: entry.label, ...role };
        // The browser would reload without regard to a save that is under way.
        if (item && entry.role === "reload") own.push(item);
        return item ?? [];
      }
      const item = { label: entry.label, keys: entry.accelerator, run: () => void ask("window:run", entry.id) };
      own.push(item);
      return item;
    });
  return { menus: menus.map((menu) => ({ label: menu.label, items: items(menu) })), own };
}

function showAbout({ name, version, rights, website }: WindowAbout, place: ParentNode): void {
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
