/** Brightness of the pairs of colours in each group of ten. */
const BRIGHTNESS = [255, 204, 153, 127, 76];
const BASIC = ["000000", "ff0000", "ffff00", "00ff00", "00ffff", "0000ff", "ff00ff", "ffffff", "808080", "c0c0c0"];
const GREYS = ["333333", "5b5b5b", "848484", "adadad", "d6d6d6", "ffffff"];

/** The AutoCAD Color Index: 24 hues from red on, each in five brightnesses, full and half saturated. */
export const ACI_COLORS: readonly string[] = [
  ...BASIC.map((hex) => `#${hex}`),
  ...Array.from({ length: 240 }, (_, i) => hueColor(i)),
  ...GREYS.map((hex) => `#${hex}`),
];

/** The colour of an index; a light grey for by-block, by-layer and unknown ones. */
export const aciToHex = (index: number): string => (index > 0 && ACI_COLORS[index]) || "#dddddd";

function hueColor(i: number): string {
  const hue = Math.floor(i / 10) / 4;
  const brightness = BRIGHTNESS[Math.floor((i % 10) / 2)];
  const saturation = i % 2 === 0 ? 1 : 0.5;
  // The hue circle has six parts; a channel is full for two of them and rises and falls over one each.
  const shares = [Math.abs(hue - 3) - 1, 2 - Math.abs(hue - 2), 2 - Math.abs(hue - 4)];
  const channels = shares.map((share) => {
    const value = brightness * (1 - saturation * (1 - Math.min(1, Math.max(0, share))));
    return roundHalfEven(value).toString(16).padStart(2, "0");
  });
  return `#${channels.join("")}`;
}

/** The published table was rounded this way. */
function roundHalfEven(value: number): number {
  const rounded = Math.round(value);
  return rounded - value === 0.5 && rounded % 2 === 1 ? rounded - 1 : rounded;
}
