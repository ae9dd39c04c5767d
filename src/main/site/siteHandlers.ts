/*
 * Joins the two satellite channels to their functions, with settings and account already filled
 * in, so the page sends no more than the place.
 */
import type { AiRequests } from "../../shared/channels/requests";
import type { Account } from "../account/account";
import type { Settings } from "../settings/settings";
import type { Handlers } from "../shell/handlers";
import { fetchSatellite, satelliteAvailable } from "./satelliteImage";

/**
 * A name added here won't compile until the object below answers it.
 */
type Channels = Pick<AiRequests, "site:fetchSatellite" | "site:satelliteAvailable">;

export const siteHandlers = (settings: Settings, account: Account): Handlers<Channels> => ({
  "site:fetchSatellite": (place) => fetchSatellite(settings, account, place),
  "site:satelliteAvailable": () => satelliteAvailable(account),
});
