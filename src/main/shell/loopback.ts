/** As a parsed address names this machine. */
export const LOOPBACK: readonly string[] = ["localhost", "127.0.0.1", "[::1]"];

/** An address on this machine, or null: no other may stand in for the page or for a catalogue. */
export function loopback(address: string | undefined): string | null {
  if (!address || !URL.canParse(address)) return null;
  const { hostname, href } = new URL(address);
  return LOOPBACK.includes(hostname) ? href : null;
}
