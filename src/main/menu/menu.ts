/*
 * Describes the application menu as plain data, for macOS or for other systems. Entries either
 * carry a role for the shell or call one of the functions passed in, so nothing here touches a
 * window. Each menu is put together from groups, with the separators placed between them, and the
 * last step picks and orders the menus for the platform.
 */
import type { MenuCommand } from "../../shared/channels/pushes";
import { TRELVIX_LINKS, utm } from "../promotion/links";
import type { Menu, MenuEntry, Role } from "../shell/shell";

/**
 * What the entries can set off; the caller supplies it.
 */
interface MenuWork {
  send(command: MenuCommand): void;
  open(address: string): void;
  /** Opens the page where credits are bought. */
  buyCredits(): void;
}

/** The whole application menu; macOS has an application menu and a window menu of its own. */
export function applicationMenu(isMac: boolean, { send, open, buyCredits }: MenuWork): Menu[] {
  // An entry that sends a command to the page. Without an accelerator the key is there but
  // undefined.
  const command = (label: string, name: MenuCommand, accelerator?: string): MenuEntry => ({
    label,
    accelerator,
    run: () => send(name),
  });
  const role = (label: string, name: Role): MenuEntry => ({ label, role: name });
  const link = (label: string, address: string): MenuEntry => ({ label, run: () => open(address) });

  // Built on every system but used only on macOS.
  const application = menu(
    "Tirva",
    [role("Σχετικά με την Tirva", "about")],
    [command("Ρυθμίσεις…", "settings", "Cmd+,")],
    [role("Υπηρεσίες", "services")],
    [role("Απόκρυψη Tirva", "hide"), role("Απόκρυψη άλλων", "hideOthers"), role("Εμφάνιση όλων", "unhide")],
    [role("Τερματισμός Tirva", "quit")],
  );
  // On macOS, Cmd+H hides the application, so the history takes Shift+Cmd+H there. Quitting is in
  // the application menu there, which leaves the last group here empty.
  const file = menu(
    "Αρχείο",
    [
      command("Νέο έργο", "new", "CmdOrCtrl+N"),
      command("Κάτοψη DXF / DWG για 3D κάτοψη…", "open-dxf", "CmdOrCtrl+O"),
      command("Άνοιγμα έργου…", "open-project", "CmdOrCtrl+Shift+O"),
      command("Αποθήκευση έργου…", "save-project", "CmdOrCtrl+S"),
      command("Ιστορικό εκδόσεων…", "history", isMac ? "Shift+Cmd+H" : "CmdOrCtrl+H"),
    ],
    [link("Trelvix — πακέτα & τιμές", utm(TRELVIX_LINKS.packages, "menu"))],
    [command("Εξαγωγή IFC…", "export-ifc")],
    isMac ? [] : [role("Έξοδος", "quit")],
  );
  // Undo and redo go to the page as commands, while the clipboard entries are roles.
  const edit = menu(
    "Επεξεργασία",
    [command("Αναίρεση", "undo", "CmdOrCtrl+Z"), command("Επανάληψη", "redo", isMac ? "Shift+Cmd+Z" : "CmdOrCtrl+Y")],
    [role("Αποκοπή", "cut"), role("Αντιγραφή", "copy"), role("Επικόλληση", "paste"), role("Επιλογή όλων", "selectAll")],
  );
  // The settings have no shortcut here, since on macOS the application menu already gives them
  // Cmd+, and a shortcut belongs to one entry.
  const claude = menu(
    "Claude",
    [command("Ρυθμίσεις λογαριασμού…", "settings"), command("Έλεγχος σύνδεσης", "test-claude")],
    [{ label: "Αγορά credits…", run: buyCredits }],
  );
  const view = menu(
    "Προβολή",
    [role("Ανανέωση", "reload"), role("Εργαλεία προγραμματιστή", "toggleDevTools")],
    [role("Κανονικό μέγεθος", "resetZoom"), role("Μεγέθυνση", "zoomIn"), role("Σμίκρυνση", "zoomOut")],
    [role("Πλήρης οθόνη", "togglefullscreen")],
  );
  const help = menu(
    "Βοήθεια",
    [command("Οδηγός πρώτης χρήσης", "guide"), command("Οδηγίες (README)", "help")],
    [link("Η Tirva στο Trelvix", utm(TRELVIX_LINKS.tirva, "menu"))],
  );
  // Only macOS gets the window menu and the `kind` marks; the window menu has no entries of its
  // own.
  return isMac
    ? [
        application,
        file,
        edit,
        claude,
        view,
        { label: "Παράθυρο", kind: "window", entries: [] },
        { ...help, kind: "help" },
      ]
    : [file, edit, claude, view, help];
}

/** Groups of entries with a separator between them; an empty one leaves no gap. */
function menu(label: string, ...groups: readonly MenuEntry[][]): Menu {
  // Empty groups go before the index is taken. Groups [a], [], [b] give a, separator, b; an empty
  // first or last group leaves no separator at the edge.
  const filled = groups.filter((group) => group.length > 0);
  return { label, entries: filled.flatMap((group, index) => (index > 0 ? ["separator" as const, ...group] : group)) };
}
