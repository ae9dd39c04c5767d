import type { ApplicationRequests } from "../../shared/channels/requests";
import { TERMS_VERSION } from "../../shared/terms/terms";
import type { Account } from "../account/account";
import { withFileErrors } from "../errors/fileErrors";
import type { Settings } from "../settings/settings";
import type { Handlers } from "../shell/handlers";
import { termsStatus } from "./acceptance";

type Group = Pick<ApplicationRequests, "terms:status" | "terms:accept">;

export const termsHandlers = (settings: Settings, account: Account): Handlers<Group> =>
  withFileErrors<Group>({
    "terms:status": () => termsStatus(settings),
    async "terms:accept"() {
      settings.setPrefs({ termsVersion: TERMS_VERSION, termsAcceptedAt: new Date().toISOString() });
      await account.reportTermsToAccount();
      return termsStatus(settings);
    },
  });
