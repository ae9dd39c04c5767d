/** What can be bought. Prices in euro before VAT; `key` names the pack to the shop. */
export const CREDIT_PACKS = [
  { id: "pack-50", eur: 50, credits: 5000, key: "tirva.pack50.once" },
  { id: "pack-100", eur: 100, credits: 12000, key: "tirva.pack100.once" },
  { id: "pack-300", eur: 300, credits: 50000, key: "tirva.pack300.once" },
] as const;

/** Only for showing what a pack costs with it: the shop does the sums. */
export const VAT_RATE = 0.24;

/** A whole number with its thousands set apart, as in "12.000". */
export const gr = (value: number): string => String(value).replace(/\B(?=(\d{3})+$)/g, ".");

/** All packs in one line, for a running text. */
export const PACKS_LINE = CREDIT_PACKS.map(({ credits, eur }) => `${gr(credits)} credits ${eur} €`).join(", ");
