/** Models of Claude that the user can choose. */
export const MODELS = [
  ["claude-sonnet-5-5", "Claude Sonnet 5.5 — γρήγορο, οικονομικό (προτεινόμενο)"],
  ["claude-opus-5-5", "Claude Opus 5.5 — πιο ικανό, ακριβότερο"],
  ["claude-haiku-5-5", "Claude Haiku 5.5 — ταχύτατο, φθηνό"],
] as const;

/** With the one in use, which may be older than the list. */
export const modelChoices = (current: string): readonly (readonly [id: string, label: string])[] =>
  MODELS.some(([id]) => id === current) ? MODELS : [...MODELS, [current, current]];

/** Suggestions only: any name can be typed. */
export const IMAGE_MODELS = [
  "gpt-image-2.6-sunburst",
  "gpt-image-2.6-flare",
  "gpt-image-2.5-sunburst",
  "gpt-image-2.5-flare",
  "gpt-image-2",
  "gpt-image-1.5",
  "gpt-image-1",
];
