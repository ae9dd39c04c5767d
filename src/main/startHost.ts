import { openAccount } from "./account/account";
import { buyCredits } from "./account/accountHandlers";
import { applicationMenu } from "./menu/menu";
import { exitPromo, noteSessionStart } from "./promotion/exitPromo";
import { registerIpc } from "./registerIpc";
import { openSettings, type Settings } from "./settings/settings";
import type { Shell } from "./shell/shell";

/** Everything of the host, in the order in which one part may rely on another. */
export async function startHost(shell: Shell): Promise<void> {
  const settings = await openSettings(shell.userData, shell);
  noteStart(settings);
  const account = await openAccount(settings, shell.version);
  const writes = registerIpc(shell, settings, account);
  shell.askBeforeQuit(() => {
    const waits = [writes.done(), exitPromo(settings, shell.openInBrowser)].filter((wait) => wait !== null);
    return waits.length > 0 ? Promise.all(waits) : null;
  });
  // A menu has no place for a failure: what can't be opened stays closed.
  shell.setMenu(
    applicationMenu(process.platform === "darwin", {
      send: (command) => shell.push("menu", command),
      open: (address) => void shell.openInBrowser(address).catch(() => {}),
      buyCredits: () => void buyCredits(shell, account, "", "menu").catch(() => {}),
    }),
  );
  shell.openWindow();
}

/** A settings file that can't be written is no reason not to start: the first change will tell. */
function noteStart(settings: Settings): void {
  try {
    const purged = settings.purgeLegacyKeys().join(", ");
    if (purged) {
      console.log(`Tirva: παλιά API κλειδιά (${purged}) διαγράφηκαν — η χρήση AI γίνεται αποκλειστικά μέσω Trelvix.`);
    }
    noteSessionStart(settings);
  } catch (error) {
    console.error(error);
  }
}
