/*
 * Draws a board of eight material samples beside a sun and a small landscape picture. The samples
 * are data: each entry of `SWATCHES` gives a base colour and a stroke pattern, and `ArtScene` lays
 * them out in rows of four. One clip path rounds them all, because it is applied in the moved
 * coordinates of each sample.
 */
import { Caption, Drawing } from "./Drawing";

/**
 * The pattern is drawn in a square of 32 by 32 and may run past it, as the waves of the second
 * sample do up to x 40; the clip cuts the rest.
 */
interface Swatch {
  color: string;
  /** Strokes that make it a material. */
  pattern: string;
  /**
   * Stroke colour of the pattern; a dark one if left out.
   */
  ink?: string;
  /**
   * Strength of the strokes, 0.22 if left out.
   */
  opacity?: number;
  /**
   * Stroke width, 1 if left out. It is also the size of the dots, since `h.1` with the round caps
   * from `Drawing` shows as a dot.
   */
  width?: number;
}

/**
 * Colours must differ, as they serve as React keys.
 */
const SWATCHES: readonly Swatch[] = [
  { color: "#efece4", pattern: "M6 10q4-3 8 0t9-1M9 19q5-3 9 0t8-1M5 26q4-2 7 0" },
  {
    color: "#b25a3c",
    pattern:
      "M0 8q4 5 8 0 4 5 8 0 4 5 8 0 4 5 8 0M0 16q4 5 8 0 4 5 8 0 4 5 8 0 4 5 8 0M0 24q4 5 8 0 4 5 8 0 4 5 8 0 4 5 8 0",
    opacity: 0.35,
    width: 1.3,
  },
  {
    color: "#b8905f",
    pattern: "M0 11h32M0 22h32M12 0v11M23 11v11M9 22v10M4 5q4-2 6 0M5 16q6-3 12 0M14 27q6-3 12 0",
  },
  {
    color: "#8a8f99",
    pattern: "M0 10 12 12 32 9M12 12l-1 10M0 21l11 1 21-2M22 11l1 10M7 22v10M19 21l-1 11",
    opacity: 0.38,
    width: 1.3,
  },
  {
    color: "#5f8a3c",
    pattern:
      "M6 13l2-6M10 14V7M14 13l-2-5M19 12l2-6M23 13V6M27 12l-2-4M5 27l2-6M9 28v-6M17 27l-2-6M20 27l2-6M24 28v-7M28 27l-2-5",
    ink: "#b9dc8a",
    opacity: 0.55,
    width: 1.2,
  },
  {
    color: "#d9c7a3",
    pattern: "M6 7h.1M14 5h.1M23 9h.1M9 15h.1M18 14h.1M27 17h.1M5 22h.1M14 23h.1M22 24h.1M11 28h.1M27 27h.1",
    opacity: 0.35,
    width: 1.8,
  },
  { color: "#3a3d42", pattern: "M0 16h32M16 0v16M8 16v16M24 16v16", ink: "#9aa3b2", opacity: 0.45 },
  { color: "#9aa3b2", pattern: "M16 0v32M0 16h32M5 5h.1M27 5h.1M5 27h.1M27 27h.1", opacity: 0.3, width: 1.3 },
];

/**
 * Index 5 goes to column 1, row 1, at (62, 82). A ninth sample would start at y 122 and run into
 * the caption. The sun's rays go from 21 to 26 away from its centre at (205, 40).
 */
export const ArtScene = () => (
  <Drawing label="Σκηνή και υλικά">
    <clipPath id="tile">
      <rect width="32" height="32" rx="6" />
    </clipPath>
    <circle cx="205" cy="40" r="16" fill="url(#gAccent)" filter="url(#glow)" />
    <path
      stroke="#f3c46b"
      strokeWidth="2.2"
      d="M226 40L231 40M219.8 54.8L223.4 58.4M205 61L205 66M190.2 54.8L186.6 58.4M184 40L179 40M190.2 25.2L186.6 21.6M205 19L205 14M219.8 25.2L223.4 21.6"
    />
    {SWATCHES.map(({ color, pattern, ink = "#14161a", opacity = 0.22, width = 1 }, index) => (
      <g
        key={color}
        clipPath="url(#tile)"
        transform={`translate(${22 + (index % 4) * 40} ${42 + Math.floor(index / 4) * 40})`}
      >
        <rect width="32" height="32" fill={color} />
        <path fill="none" stroke={ink} strokeOpacity={opacity} strokeWidth={width} d={pattern} />
        <rect width="32" height="32" fill="url(#gSky)" fillOpacity=".1" />
        <path fill="none" stroke="#fff" strokeOpacity=".35" d="M1 8V6a5 5 0 0 1 5-5h20a5 5 0 0 1 5 5v2" />
      </g>
    ))}
    <rect x="184" y="80" width="42" height="34" rx="4" fill="url(#gSky)" stroke="#333a45" />
    <path
      fill="#1b2a3a"
      d="M184.5 109.5 197 94l7 7 8-12 13.5 20.5v.5a3.5 3.5 0 0 1-3.5 3.5h-34a3.5 3.5 0 0 1-3.5-3.5z"
    />
    <path fill="#e8eaee" d="m212 89 3.5 5.5-3 1.5-3-2z" />
    <Caption>πραγματικά υλικά PBR · ουρανοί HDRI · 3D μοντέλα επίπλων</Caption>
  </Drawing>
);
