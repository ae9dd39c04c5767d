import { DEFAULT_API_BASE } from "../../shared/makerSite";
import { LOOPBACK } from "../shell/loopback";

/** The user's address or the built-in one, without trailing slashes. */
export function apiBase(typed: string | undefined): string {
  const base = (typed || DEFAULT_API_BASE).replace(/\/+$/, "");
  if (originOf(base)) return base;
  throw new Error(`Η διεύθυνση του server δεν είναι έγκυρη: χρειάζεται https (${base}).`);
}

/** Null for an address that a login must not be sent to: it would be readable on its way. */
export function originOf(address: string): string | null {
  if (!URL.canParse(address)) return null;
  const { protocol, hostname, origin } = new URL(address);
  return protocol === "https:" || (protocol === "http:" && LOOPBACK.includes(hostname)) ? origin : null;
}
