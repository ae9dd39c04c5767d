import { applicationMenu } from "./menu/menu";
import { exitPromo, noteSessionStart } from "./promotion/exitPromo";
import { registerIpc } from "./requests/registerIpc";
import { openSettings } from "./settings/settings";
import type { Shell } from "./shell/shell";

/** Everything of the host, in the order in which it may rely on each other. */
export async function startHost(shell: Shell): Promise<void> {
  const settings = await openSettings(shell.userData, shell);
  shell.askBeforeQuit(() => exitPromo(settings, shell.openInBrowser));

  const purged = settings.purgeLegacyKeys();
  if (purged.length > 0) {
    console.log(
      `Tirva: παλιά API κλειδιά (${purged.join(", ")}) διαγράφηκαν — η χρήση AI γίνεται αποκλειστικά μέσω Trelvix.`,
    );
  }
  noteSessionStart(settings);
  registerIpc(shell, settings);
  shell.setMenu(
    applicationMenu(process.platform === "darwin", {
      send: (command) => shell.push("menu", command),
      open: (address) => void shell.openInBrowser(address).catch(() => {}),
      buyCredits: () => {},
    }),
  );
  shell.openWindow();
}
