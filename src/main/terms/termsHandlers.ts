import type { ApplicationRequests } from "../../shared/channels/requests";
import { TERMS_VERSION } from "../../shared/terms/terms";
import { withFileErrors } from "../errors/fileErrors";
import type { Settings } from "../settings/settings";
import type { Handlers } from "../shell/handlers";
import { termsStatus } from "./acceptance";

type Group = Pick<ApplicationRequests, "terms:status" | "terms:accept">;

/** `report` tells the user's account of the acceptance, if there is one. */
export const termsHandlers = (settings: Settings, report: () => Promise<unknown>): Handlers<Group> =>
  withFileErrors<Handlers<Group>>({
    "terms:status": () => termsStatus(settings),
    async "terms:accept"() {
      settings.setPrefs({ termsVersion: TERMS_VERSION, termsAcceptedAt: new Date().toISOString() });
      await report();
      return termsStatus(settings);
    },
  });
