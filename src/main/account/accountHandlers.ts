/*
 * Connects the account, credit and model-settings channels to the Account and the Settings. The
 * whole table goes through withFileErrors, and the two login steps are also wrapped with
 * anthropicRouteSafe, handed over as a function so that it can be asked at the time of need. A
 * purchase first gets its address from the account, then opens it in the browser.
 */
import type { AccountRequests, AiRequests } from "../../shared/channels/requests";
import { wrap } from "../errors/describeError";
import { withFileErrors } from "../errors/fileErrors";
import { TRELVIX_LINKS, utm } from "../promotion/links";
import type { Settings } from "../settings/settings";
import type { Handlers } from "../shell/handlers";
import type { Shell } from "../shell/shell";
import type { Account } from "./account";

type Group = AccountRequests & Pick<AiRequests, "claude:getSettings" | "claude:setModels" | "claude:setEngine">;

/**
 * Methods are handed over unbound, so they must not rely on `this`; those of the account use the
 * closures of openAccount instead.
 */
export const accountHandlers = (shell: Shell, settings: Settings, account: Account): Handlers<Group> =>
  withFileErrors<Handlers<Group>>({
    "account:startLogin": wrap(account.startLogin, account.anthropicRouteSafe),
    "account:verifyLogin": wrap(account.verifyLogin, account.anthropicRouteSafe),
    "account:logout": account.logout,
    "account:status": account.accountStatus,
    "account:setApiBase": (address) => void settings.setPrefs({ trelvixApiBase: address.trim() }),
    "account:credits": account.credits,
    "account:buy": (pack, campaign) => buyCredits(shell, account, pack, campaign),
    // Only an explicit `active: false` denies the key: an offline answer carries no `active`, so a
    // user with a session keeps hasKey while the backend is unreachable.
    async "claude:getSettings"() {
      const status = await account.accountStatus();
      return {
        ...settings.getModels(),
        hasKey: status.connected && status.active !== false,
        keyHint: status.email ?? "",
        engine: settings.getEngine(),
        account: status,
      };
    },
    "claude:setModels": settings.setModels,
    "claude:setEngine": settings.setEngine,
  });

/** Opens the purchase in the browser and answers its address. */
export async function buyCredits(shell: Shell, account: Account, pack = "", campaign = "buy"): Promise<string> {
  // The campaign link is only the fallback, for when the backend gives no purchase link, as while
  // logged out.
  const address = await account.billingLink(pack, utm(TRELVIX_LINKS.credits, campaign, pack));
  await shell.openInBrowser(address, true);
  return address;
}
