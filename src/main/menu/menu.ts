import type { MenuCommand } from "../../shared/channels/pushes";
import { TRELVIX_LINKS, utm } from "../promotion/links";
import type { Menu, MenuEntry, Role } from "../shell/shell";

interface MenuWork {
  send(command: MenuCommand): void;
  open(address: string): void;
  /** Opens the page where credits are bought. */
  buyCredits(): void;
}

/** The whole application menu; macOS has an application menu and a window menu of its own. */
export function applicationMenu(isMac: boolean, { send, open, buyCredits }: MenuWork): Menu[] {
  const command = (label: string, name: MenuCommand, accelerator?: string): MenuEntry => ({
    label,
    accelerator,
    run: () => send(name),
  });
  const role = (label: string, name: Role): MenuEntry => ({ label, role: name });
  const link = (label: string, address: string): MenuEntry => ({ label, run: () => open(address) });

  const application: Menu = {
    label: "Tirva",
    entries: [
      role("Σχετικά με την Tirva", "about"),
      "separator",
      command("Ρυθμίσεις…", "settings", "Cmd+,"),
      "separator",
      role("Υπηρεσίες", "services"),
      "separator",
      role("Απόκρυψη Tirva", "hide"),
      role("Απόκρυψη άλλων", "hideOthers"),
      role("Εμφάνιση όλων", "unhide"),
      "separator",
      role("Τερματισμός Tirva", "quit"),
    ],
  };
  const file: Menu = {
    label: "Αρχείο",
    entries: [
      command("Νέο έργο", "new", "CmdOrCtrl+N"),
      command("Κάτοψη DXF / DWG για 3D κάτοψη…", "open-dxf", "CmdOrCtrl+O"),
      command("Άνοιγμα έργου…", "open-project", "CmdOrCtrl+Shift+O"),
      command("Αποθήκευση έργου…", "save-project", "CmdOrCtrl+S"),
      command("Ιστορικό εκδόσεων…", "history", isMac ? "Shift+Cmd+H" : "CmdOrCtrl+H"),
      "separator",
      link("Trelvix — πακέτα & τιμές", utm(TRELVIX_LINKS.packages, "menu")),
      "separator",
      command("Εξαγωγή IFC…", "export-ifc"),
      ...(isMac ? [] : ["separator" as const, role("Έξοδος", "quit")]),
    ],
  };
  const edit: Menu = {
    label: "Επεξεργασία",
    entries: [
      command("Αναίρεση", "undo", "CmdOrCtrl+Z"),
      command("Επανάληψη", "redo", isMac ? "Shift+Cmd+Z" : "CmdOrCtrl+Y"),
      "separator",
      role("Αποκοπή", "cut"),
      role("Αντιγραφή", "copy"),
      role("Επικόλληση", "paste"),
      role("Επιλογή όλων", "selectAll"),
    ],
  };
  const claude: Menu = {
    label: "Claude",
    entries: [
      command("Ρυθμίσεις λογαριασμού…", "settings"),
      command("Έλεγχος σύνδεσης", "test-claude"),
      "separator",
      { label: "Αγορά credits…", run: buyCredits },
    ],
  };
  const view: Menu = {
    label: "Προβολή",
    entries: [
      role("Ανανέωση", "reload"),
      role("Εργαλεία προγραμματιστή", "toggleDevTools"),
      "separator",
      role("Κανονικό μέγεθος", "resetZoom"),
      role("Μεγέθυνση", "zoomIn"),
      role("Σμίκρυνση", "zoomOut"),
      "separator",
      role("Πλήρης οθόνη", "togglefullscreen"),
    ],
  };
  const help: Menu = {
    label: "Βοήθεια",
    kind: "help",
    entries: [
      command("Οδηγός πρώτης χρήσης", "guide"),
      command("Οδηγίες (README)", "help"),
      "separator",
      link("Η Tirva στο Trelvix", utm(TRELVIX_LINKS.tirva, "menu")),
    ],
  };
  return isMac
    ? [application, file, edit, claude, view, { label: "Παράθυρο", kind: "window", entries: [] }, help]
    : [file, edit, claude, view, help];
}
