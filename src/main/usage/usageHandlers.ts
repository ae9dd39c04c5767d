/*
 * Answers the page's requests about usage and prices. Prices are read from the settings at each
 * request and not kept here.
 */
import type { ApplicationRequests } from "../../shared/channels/requests";
import { withFileErrors } from "../errors/fileErrors";
import type { Settings } from "../settings/settings";
import type { Handlers } from "../shell/handlers";
import { getPricing, setPricing } from "./pricing";
import { type UsageCounters, usageTotals } from "./usage";

type Group = Pick<ApplicationRequests, "usage:get" | "usage:reset" | "usage:setPricing">;

export const usageHandlers = (settings: Settings, counters: UsageCounters): Handlers<Group> =>
  withFileErrors<Handlers<Group>>({
    "usage:get": () => usageTotals(counters, getPricing(settings)),
    "usage:reset"() {
      // Tokens and images are counted apart, so a full reset takes both calls.
      counters.resetTokenUsage();
      counters.resetImageUsage();
    },
    "usage:setPricing": (table) => setPricing(settings, table),
  });
