/** What can be bought. Prices in euro before VAT; `key` names the pack to the shop. */
export const CREDIT_PACKS = [
  { id: "pack-50", eur: 50, credits: 5000, key: "tirva.pack50.once" },
  { id: "pack-100", eur: 100, credits: 12000, key: "tirva.pack100.once" },
  { id: "pack-300", eur: 300, credits: 50000, key: "tirva.pack300.once" },
] as const;
