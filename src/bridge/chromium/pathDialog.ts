/*
 * Shows a modal dialog for choosing paths and settles one promise with the answer. The folder
 * browser reports what is selected and that fills the name field, while typing there sets
 * `isTyped`. On submit that flag decides the route: a selection already carries its paths, but
 * typed words go to the host, which says what they lead to. A folder is then stepped into, an
 * existing file brings up a question when saving, and the rest ends in `finish` or a remark.
 * Cancelling answers with an empty list.
 */
import type { PathFilter, PathQuestion } from "../../shared/channels/window";
import type { Ask } from "./ask";
import { element } from "./element";
import { folderBrowser } from "./folderBrowser";

const ACCEPT = { file: "Άνοιγμα", files: "Άνοιγμα", folder: "Επιλογή φακέλου", save: "Αποθήκευση" };

/** Asks for paths as a desktop's own dialog does; answers none when it is cancelled. */
export function askForPaths(question: PathQuestion, ask: Ask, place: ShadowRoot): Promise<readonly string[]> {
  const { what, filters, title } = question;
  const isSave = what === "save";
  /** The name in the field counts, not what is selected in the list. */
  let isTyped = isSave;

  const name = element("input", { ariaLabel: "Όνομα", spellcheck: false, value: question.defaultName });
  const filter = element(
    "select",
    { ariaLabel: "Τύπος αρχείου", hidden: filters.length === 0 || what === "folder" },
    ...filters.map((choice, index) => element("option", { value: String(index) }, filterText(choice))),
  );
  // The "*" is dropped, so a filter for all files gives an empty list, which both the browser's
  // `offers` and `submit` take as no restriction. Without any filters the lookup finds nothing and
  // the list is empty too.
  const extensions = () => filters[Number(filter.value)]?.extensions.filter((extension) => extension !== "*") ?? [];
  const cancel = element("button", { type: "button" }, "Άκυρο");
  const newFolder = element("button", { type: "button", hidden: !question.mayCreateFolder }, "Νέος φάκελος");

  const line = element("div", { className: "line", role: "alert" });
  /** A remark above the buttons, with what may be done about it. */
  const say = (text = "", ...controls: HTMLElement[]) => {
    line.replaceChildren(text, ...controls);
    controls[0]?.focus();
  };

  const browser = folderBrowser(ask, {
    several: what === "files",
    // Folders pass whatever the filter says, so that the user can still walk through them. Files
    // never pass when a folder is wanted.
    offers: (entry) =>
      entry.isFolder || (what !== "folder" && (extensions().length === 0 || endOf(entry.name, extensions()) !== "")),
    selected(entries) {
      // Only entries of the wanted kind give their names. In an open dialog, selecting a folder
      // therefore empties the field, unless the user has typed there.
      const named = entries.filter((entry) => entry.isFolder === (what === "folder"));
      // A folder that is still being read when the user types must not take the words away.
      if (isTyped && named.length === 0) return;
      // When saving, the flag stays true: a file picked in the list only lends its name, and
      // `submit` still has the host test it before anything is replaced.
      isTyped = isSave;
      // Two files show as "a.dxf" "b.dxf" in quotes, a single one without. The joined text is
      // never parsed, since `submit` takes the paths from the selection while `isTyped` is false.
      name.value = named.map((entry) => (named.length > 1 ? `"${entry.name}"` : entry.name)).join(" ");
    },
    accept: () => form.requestSubmit(),
    // Inside a shadow root the document's own active element would be the root's host, so `place`
    // is asked. The list takes the focus unless the user is in the name field.
    shown: () => place.activeElement === name || browser.list.focus(),
    tell: say,
  });

  const form = element(
    "form",
    {},
    element("h2", {}, title),
    element("div", { className: "top" }, browser.trail, newFolder),
    element("div", { className: "middle" }, browser.places, browser.list),
    line,
    element(
      "div",
      { className: "bottom" },
      element("label", {}, "Όνομα", name),
      filter,
      cancel,
      element("button", { className: "accept" }, ACCEPT[what]),
    ),
  );
  const dialog = element("dialog", { className: "paths", ariaLabel: title }, form);

  return new Promise((resolve) => {
    // A promise settles only once, so a second call changes nothing.
    const finish = (paths: readonly string[]) => {
      dialog.remove();
      resolve(paths);
    };

    async function submit(): Promise<void> {
      const chosen = browser.selection();
      const typed = name.value.trim();
      if (!isTyped && chosen[0]) return submitSelection(chosen[0].isFolder);
      // With an empty field, a question for a folder is answered by the folder on show; the others
      // leave the dialog open.
      if (!typed) return what === "folder" ? finish([browser.folder()]) : undefined;

      // With the extensions dxf and dwg, "plan" becomes "plan.dxf" and "plan.txt" becomes
      // "plan.txt.dxf", while "plan.DWG" stays, as case doesn't count.
      const wanted = isSave && !endOf(typed, extensions()) && extensions()[0] ? `${typed}.${extensions()[0]}` : typed;
      const { path, is } = await ask("window:test", browser.folder(), wanted);
      if (is === "folder" && what !== "folder") {
        name.value = "";
        return browser.show(path);
      }
      if (isSave && is === "file") return askToReplace(path);
      // A folder or an existing file has been dealt with above, so when saving, whatever is left
      // is a new name.
      if (isSave || is === (what === "folder" ? "folder" : "file")) return finish([path]);
      say(`Δεν βρέθηκε: ${typed}`);
    }

    function submitSelection(isFolder: boolean): Promise<void> | void {
      // The first selected entry decides the kind, and entries of the other kind are left out. At
      // least that first one remains, so `paths[0]` exists.
      const paths = browser.selection().filter((entry) => entry.isFolder === isFolder);
      if (isFolder && what !== "folder") return browser.show(paths[0]!.path);
      finish(paths.map(({ path }) => path));
    }

    const askToReplace = (path: string) =>
      say(
        "Το αρχείο υπάρχει ήδη. Να αντικατασταθεί;",
        element("button", { type: "button", onclick: () => say() }, "Όχι"),
        element("button", { type: "button", onclick: () => finish([path]) }, "Αντικατάσταση"),
      );

    function askForFolderName(): void {
      const field = element("input", { ariaLabel: "Όνομα νέου φακέλου", value: "Νέος φάκελος" });
      const make = () =>
        ask("window:makeFolder", browser.folder(), field.value.trim()).then(browser.show, (error) =>
          say(error.message),
        );
      // The field lies within the form, where Enter would otherwise submit the whole dialog
      // instead of making the folder.
      field.onkeydown = (event) => {
        if (event.key !== "Enter") return;
        event.preventDefault();
        void make();
      };
      say("Νέος φάκελος:", field, element("button", { type: "button", onclick: make }, "Δημιουργία"));
      field.select();
    }

    form.onsubmit = (event) => {
      event.preventDefault();
      submit().catch((error) => say(error.message));
    };
    name.oninput = () => {
      isTyped = true;
      // The button for replacing holds the path that was tested, so its question must go once the
      // name changes.
      say();
    };
    // No name has a slash: whoever types one in the list begins a path.
    browser.list.addEventListener("keydown", (event) => {
      if (event.key !== "/") return;
      event.preventDefault();
      isTyped = true;
      name.value = "/";
      name.focus();
    });
    filter.onchange = () => void browser.show(browser.folder());
    newFolder.onclick = askForFolderName;
    cancel.onclick = () => finish([]);
    // Escape closes a dialog by itself; without this the promise would stay open forever.
    dialog.oncancel = () => finish([]);

    place.append(dialog);
    dialog.showModal();
    void browser.show(question.folder);
    if (!isSave) return;
    name.focus();
    // Selects the name without its ending: in "plan.dxf" with a dxf filter, 8 - 4 leaves the first
    // four letters, and typing keeps ".dxf".
    name.setSelectionRange(0, name.value.length - endOf(name.value, extensions()).length);
  });
}

function filterText({ name, extensions }: PathFilter): string {
  if (extensions.includes("*")) return name;
  const shown = extensions.slice(0, 4).map((extension) => `.${extension}`);
  // Five extensions a to e show as "(.a, .b, .c, .d, …)".
  return `${name} (${shown.join(", ")}${extensions.length > shown.length ? ", …" : ""})`;
}

/** The ending of a name when it is one of these extensions, with its dot; else "". */
const endOf = (name: string, extensions: readonly string[]): string =>
  extensions.map((extension) => `.${extension}`).find((end) => name.toLowerCase().endsWith(end.toLowerCase())) ?? "";
