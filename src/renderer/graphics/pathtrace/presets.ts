/** What a still render starts from. */
export const PATH_QUALITY_PRESETS = {
  draft: {
    label: "Πρόχειρο",
    hint: "64 δείγματα, 3 ανακλάσεις, σκληρός ήλιος — δευτερόλεπτα",
    samples: 64,
    bounces: 3,
    denoise: true,
    sunAngularDeg: 0,
    tiles: 3,
    filterGlossy: 0.5,
  },
  standard: {
    label: "Κανονικό",
    hint: "400 δείγματα, 6 ανακλάσεις, φυσικός ήλιος (μαλακές σκιές)",
    samples: 400,
    bounces: 6,
    denoise: true,
    sunAngularDeg: 0.53,
    tiles: 3,
    filterGlossy: 0.4,
  },
  ultra: {
    label: "Ultra",
    hint: "1500 δείγματα, 10 ανακλάσεις, φυσικός ήλιος, καθαρές αντανακλάσεις — λεπτά",
    samples: 1500,
    bounces: 10,
    denoise: true,
    sunAngularDeg: 0.53,
    tiles: 4,
    filterGlossy: 0.25,
  },
} as const;

export type PathQuality = keyof typeof PATH_QUALITY_PRESETS;
