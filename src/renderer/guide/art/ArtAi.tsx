/*
 * Draws a glowing AI star joined by a line to an account panel with a balance, a filled bar and a
 * price. SVG paints in source order, so each shape covers the ones before it. The gradients and
 * the glow are taken by id from the `defs` of `Drawing`, so this works only inside it.
 */
import { Drawing } from "./Drawing";

/**
 * The joining line starts inside the panel at x 172 and is painted first, so the panel hides it up
 * to its edge at 186. The bar is 92 of 128 wide, about 72 %; the balance ends at 168, like the
 * bar.
 */
export const ArtAi = () => (
  <Drawing label="Σύνδεση AI">
    <path fill="none" stroke="url(#gCool)" strokeWidth="2" d="M172 36C198 36 212 40 212 58" />
    <circle cx="212" cy="74" r="15" fill="#1b1e24" stroke="#5e7cf0" strokeWidth="1.5" />
    <path
      fill="url(#gCool)"
      filter="url(#glow)"
      d="M212 65.2L214.6 71.4L220.8 74L214.6 76.6L212 82.8L209.4 76.6L203.2 74L209.4 71.4Z"
    />
    <rect x="22" y="20" width="164" height="120" rx="9" fill="#23272f" stroke="#333a45" />
    <path fill="url(#gAccent)" d="M31 20h146a9 9 0 0 1 9 9v18H22V29a9 9 0 0 1 9-9z" />
    <text x="34" y="37.5" fill="#14161a" fontSize="10" fontWeight="650">
      Λογαριασμός Trelvix
    </text>
    <circle cx="172" cy="34" r="4.5" fill="#2f9a4f" filter="url(#glow)" />
    <circle cx="172" cy="34" r="4.5" fill="#5ec27a" stroke="#14161a" strokeWidth="1.2" />
    <text x="40" y="73" fill="#9aa3b2" fontSize="9">
      Υπόλοιπο
    </text>
    <text x="168" y="74" fill="#f3c46b" fontSize="15" fontWeight="650" textAnchor="end">
      12 000 cr.
    </text>
    <rect x="40" y="84" width="128" height="7" rx="3.5" fill="#14161a" />
    <rect x="40" y="84" width="92" height="7" rx="3.5" fill="url(#gGreen)" />
    <path stroke="#333a45" d="M22 106.5h164" />
    <text x="34" y="126" fill="#9aa3b2" fontSize="7">
      κόστος πριν από κάθε ενέργεια ·
    </text>
    <rect x="147" y="116" width="32" height="14" rx="7" fill="#f3c46b" fillOpacity=".16" />
    <text x="163" y="125.6" fill="#f3c46b" fontSize="7" fontWeight="600" textAnchor="middle">
      ≈ 18 cr.
    </text>
  </Drawing>
);
