/*
 * Draws a shining light bulb over a caption that sums up the way from plan to picture. The neck is
 * painted before the glass and the filament after it, so the bulb overlaps the one and shows the
 * other.
 */
import { Caption, Drawing } from "./Drawing";

/**
 * The rays lie on a circle round (120, 66), from 43 to 54 away, which leaves 9 free around the
 * glass of radius 34.
 */
export const ArtTips = () => (
  <Drawing label="Συμβουλές">
    <path
      stroke="#f3c46b"
      strokeWidth="3.5"
      d="M79.1 52.7L68.6 49.3M90.6 34.7L83 26.6M109.3 24.4L106.6 13.7M130.7 24.4L133.4 13.7M149.4 34.7L157 26.6M160.9 52.7L171.4 49.3"
    />
    <path fill="#9aa3b2" d="M106 96h28v12h-28z" />
    <circle cx="120" cy="66" r="34" fill="url(#gAccent)" filter="url(#glow)" />
    <path fill="none" stroke="#fff" strokeOpacity=".45" strokeWidth="3" d="M97 58a25 25 0 0 1 14-15" />
    <path fill="none" stroke="#14161a" strokeWidth="3" d="M112 99V80h-7V65l15-12 15 12v15h-7v19" />
    <rect x="104" y="102" width="32" height="8" rx="4" fill="#9aa3b2" />
    <rect x="107" y="113" width="26" height="8" rx="4" fill="#7d8594" />
    <path fill="#525d70" d="M113 124h14a7 4.5 0 0 1-14 0z" />
    <Caption>καθαρό DXF → σωστό BIM → καλό render → πειστική AI εικόνα</Caption>
  </Drawing>
);
