import type { PathQuestion, WindowRequests } from "../../shared/channels/window";
import { element } from "./element";
import { fileList } from "./fileList";

export type Ask = <Channel extends keyof WindowRequests>(
  channel: Channel,
  ...args: Parameters<WindowRequests[Channel]>
) => Promise<ReturnType<WindowRequests[Channel]>>;

const ACCEPT = { file: "Άνοιγμα", files: "Άνοιγμα", folder: "Επιλογή φακέλου", save: "Αποθήκευση" };

/** Asks for paths as a desktop's own dialog does; answers none when it is cancelled. */
export function askForPaths(question: PathQuestion, ask: Ask, place: ParentNode): Promise<readonly string[]> {
  const { what, filters, title } = question;
  const isSave = what === "save";
  let folder = question.folder;
  let typed = isSave;
  let views = 0;

  const trail = element("nav", { ariaLabel: "Διαδρομή" });
  const placesBox = element("nav", { className: "places", ariaLabel: "Θέσεις" });
  const name = element("input", { ariaLabel: "Όνομα", spellcheck: false, value: question.defaultName });
  const filter = element("select", { ariaLabel: "Τύπος αρχείου", hidden: filters.length === 0 || what === "folder" });
  filter.append(...filters.map((choice, index) => element("option", { value: String(index) }, filterText(choice))));
  const extensions = () => filters[Number(filter.value)]?.extensions.filter((extension) => extension !== "*") ?? [];
  const line = element("div", { className: "line", role: "alert" });
  const accept = element("button", { className: "accept", type: "submit" }, ACCEPT[what]);
  const cancel = element("button", { type: "button" }, "Άκυρο");
  const newFolder = element("button", { type: "button", hidden: !question.mayCreateFolder }, "Νέος φάκελος");

  const list = fileList({
    several: what === "files",
    enter: (path) => void show(path),
    leave: () => void showParent(),
    accept: () => form.requestSubmit(),
    selected(entries) {
      const files = what === "folder" ? entries : entries.filter((entry) => !entry.isFolder);
      if (isSave && files.length === 0) return;
      typed = isSave;
      name.value = files.map((entry) => (files.length > 1 ? `"${entry.name}"` : entry.name)).join(" ");
    },
  });

  const form = element(
    "form",
    { method: "dialog" },
    element("h2", {}, title),
    element("div", { className: "top" }, trail, newFolder),
    element("div", { className: "middle" }, placesBox, list.element),
    line,
    element("div", { className: "bottom" }, element("label", {}, "Όνομα", name), filter, cancel, accept),
  );
  const dialog = element("dialog", { className: "paths", ariaLabel: title }, form);

  /** Each step is asked of the host; only the last answer counts. */
  async function show(path: string): Promise<void> {
    const view = ++views;
    try {
      const shown = await ask("window:folder", path);
      if (view !== views) return;
      folder = shown.path;
      trail.replaceChildren(
        ...shown.trail.map((step) =>
          element("button", { type: "button", onclick: () => void show(step.path) }, step.name),
        ),
      );
      trail.lastElementChild?.scrollIntoView();
      for (const button of placesBox.children) button.classList.toggle("chosen", button.ariaDescription === folder);
      const wanted = extensions();
      const fits = (entryName: string) =>
        wanted.length === 0 ||
        wanted.some((extension) => entryName.toLowerCase().endsWith(`.${extension}`.toLowerCase()));
      list.show(shown.entries.filter((entry) => entry.isFolder || (what !== "folder" && fits(entry.name))));
      say();
      if (!isSave) name.value = "";
    } catch (error) {
      say(`Ο φάκελος δεν ανοίγει: ${(error as Error).message}`);
    }
  }

  async function showParent(): Promise<void> {
    const parents = trail.querySelectorAll("button");
    parents[parents.length - 2]?.click();
  }

  /** A remark in the line above the buttons, with what may be done about it. */
  function say(text = "", ...controls: HTMLElement[]): void {
    line.replaceChildren(text, ...controls);
    controls[0]?.focus();
  }

  return new Promise((resolve) => {
    const finish = (paths: readonly string[]) => {
      dialog.close();
      dialog.remove();
      resolve(paths);
    };

    async function submit(): Promise<void> {
      const chosen = list.selection();
      if (!typed && chosen.length > 0) {
        const [first] = chosen;
        if (first?.isFolder && what !== "folder") return show(first.path);
        return finish(chosen.filter((entry) => entry.isFolder === (what === "folder")).map((entry) => entry.path));
      }
      const text = name.value.trim();
      if (!text) return what === "folder" ? finish([folder]) : undefined;
      const { path, is } = await ask("window:test", folder, isSave ? withExtension(text, extensions()) : text);
      if (is === "folder") return what === "folder" ? finish([path]) : show(path);
      if (isSave && is === "nothing") return finish([path]);
      if (isSave) {
        const replace = element("button", { type: "button", onclick: () => finish([path]) }, "Αντικατάσταση");
        const keep = element("button", { type: "button", onclick: () => say() }, "Όχι");
        return say("Το αρχείο υπάρχει ήδη. Να αντικατασταθεί;", replace, keep);
      }
      if (is === "file" && what !== "folder") return finish([path]);
      say(`Δεν βρέθηκε: ${text}`);
    }

    form.onsubmit = (event) => {
      event.preventDefault();
      submit().catch((error: Error) => say(error.message));
    };
    name.oninput = () => {
      typed = true;
      say();
    };
    filter.onchange = () => void show(folder);
    cancel.onclick = () => finish([]);
    dialog.oncancel = (event) => {
      event.preventDefault();
      finish([]);
    };
    newFolder.onclick = () => {
      const field = element("input", { ariaLabel: "Όνομα νέου φακέλου", value: "Νέος φάκελος" });
      const make = async () => {
        try {
          await show(await ask("window:makeFolder", folder, field.value.trim()));
          list.element.focus();
        } catch (error) {
          say(`Ο φάκελος δεν δημιουργήθηκε: ${(error as Error).message}`);
        }
      };
      field.onkeydown = (event) => {
        if (event.key !== "Enter") return;
        event.preventDefault();
        void make();
      };
      say("Νέος φάκελος: ", field, element("button", { type: "button", onclick: () => void make() }, "Δημιουργία"));
      field.select();
    };

    place.append(dialog);
    dialog.showModal();
    if (isSave) {
      name.focus();
      name.setSelectionRange(0, name.value.length - extensionOf(name.value, extensions()).length);
    } else {
      list.element.focus();
    }
    void show(folder);
    void ask("window:places").then((places) =>
      placesBox.append(
        ...places.map(({ name, path }) =>
          element("button", { type: "button", ariaDescription: path, onclick: () => void show(path) }, name),
        ),
      ),
    );
  });
}

const filterText = ({ name, extensions }: PathQuestion["filters"][number]): string =>
  extensions.includes("*") ? name : `${name} (${extensions.map((extension) => `.${extension}`).join(", ")})`;

const extensionOf = (name: string, extensions: readonly string[]): string =>
  extensions.map((extension) => `.${extension}`).find((end) => name.toLowerCase().endsWith(end.toLowerCase())) ?? "";

const withExtension = (name: string, extensions: readonly string[]): string =>
  extensions[0] === undefined || extensionOf(name, extensions) ? name : `${name}.${extensions[0]}`;
