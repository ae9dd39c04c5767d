import { MAKER_SITE } from "../../shared/makerSite";

const PACKAGES = `${MAKER_SITE}/packages`;

/** Pages of the maker, by the key that a screen asks for. */
export const TRELVIX_LINKS = {
  packages: PACKAGES,
  credits: `${PACKAGES}#tirva-credits`,
  tirva: `${MAKER_SITE}/tirva`,
  bundle: `${PACKAGES}#bundle`,
} as const;

/** Tells the maker's site where a visitor comes from; the address keeps its other query keys and its anchor. */
export function utm(address: string, campaign: string, content?: string): string {
  const url = new URL(address);
  url.searchParams.set("utm_source", "tirva");
  url.searchParams.set("utm_medium", "app");
  url.searchParams.set("utm_campaign", campaign);
  if (content) url.searchParams.set("utm_content", content);
  return url.href;
}

/** The address for `app:trelvixLink`; the packages page for a key that isn't known. */
export function trelvixLink(key: string, campaign: string, content?: string): string {
  const known = Object.hasOwn(TRELVIX_LINKS, key) ? (key as keyof typeof TRELVIX_LINKS) : "packages";
  return utm(TRELVIX_LINKS[known], campaign, content);
}
