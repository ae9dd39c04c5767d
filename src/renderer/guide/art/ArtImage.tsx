/*
 * Lays two pictures of the same house over each other: a grey one across the whole card and a
 * coloured one clipped to the part right of x 108. `Place` and `House` are drawn twice with the
 * same shapes, so the outlines run on across the dividing line and only the colours change. The
 * inner clip has square corners; the outer one rounds them.
 */
import { Caption, Drawing } from "./Drawing";
import { Cypress, House } from "./House";

/**
 * Centre x, centre y and size of each star; its long points reach twice the size.
 */
const SPARKLES = [
  [186, 24, 4],
  [170, 38, 3],
  [206, 46, 2.5],
  [150, 20, 2],
] as const;

/** Four long points and, between them, four short corners. */
const sparkle = ([x, y, r]: (typeof SPARKLES)[number]) => {
  // For [186, 24, 4] this gives 8 and 2.4: the top point is at (186, 16) and the next corner at
  // (188.4, 21.6).
  const [long, short] = [2 * r, 0.6 * r];
  const around = [
    [0, -long],
    [short, -short],
    [long, 0],
    [short, short],
    [0, long],
    [-short, short],
    [-long, 0],
    [-short, -short],
  ];
  // Each star starts with `M` and closes with `Z`, so the results can be joined into one path. The
  // `!` marks rest on each entry of `around` having two numbers.
  return `M${around.map(([dx, dy]) => `${x + dx!} ${y + dy!}`).join("L")}Z`;
};

/** Left of the line the model as it is, right of it the picture made from it. */
export const ArtImage = () => (
  <Drawing label="AI εικόνα">
    <clipPath id="card">
      <rect x="40" y="8" width="160" height="106" rx="7" />
    </clipPath>
    <clipPath id="made">
      <path d="M108 8h92v106h-92z" />
    </clipPath>
    <g clipPath="url(#card)">
      <Place sky="#2c313a" hills="#39414f" ground="#4a5261" />
      <g transform={FITTED}>
        <House plain />
      </g>
      <g clipPath="url(#made)">
        <Place sky="url(#gSky)" hills="#2f7346" ground="url(#gGreen)" />
        <g transform={FITTED}>
          <House />
        </g>
        <Cypress x={176} y={54} height={40} width={6.8} />
        <Cypress x={188} y={67} height={32} width={5.4} />
      </g>
      <path stroke="#e8eaee" strokeWidth="1.5" d="M108 8v106" />
    </g>
    <rect x="40" y="8" width="160" height="106" rx="7" fill="none" stroke="#333a45" strokeWidth="2" />
    <circle cx="108" cy="102" r="6" fill="#e8eaee" />
    <path fill="none" stroke="#14161a" strokeWidth="1.3" d="m106.5 99.5-2.5 2.5 2.5 2.5M109.5 99.5l2.5 2.5-2.5 2.5" />
    <path fill="#f3c46b" filter="url(#glow)" d={SPARKLES.map(sparkle).join("")} />
    <rect x="62" y="124" width="70" height="6" rx="3" fill="#2c313a" />
    <rect x="62" y="124" width="48" height="6" rx="3" fill="url(#gCool)" />
    <text x="140" y="129.5" fill="#e8eaee" fontSize="7">
      prompt από Claude
    </text>
    <Caption>αναφορές · συνέπεια θέσεων · δελτία χώρων · refine</Caption>
  </Drawing>
);

/** The house as large as this card wants it. */
const FITTED = "translate(10.4 2.7) scale(.8655)";

/**
 * The shapes fill the card from x 40 to 200 and down to y 114. A changed curve needs its `v`
 * changed too: the hills end at 62 - 5 - 7 = 50, and 64 more reach 114.
 */
const Place = ({ sky, hills, ground }: { sky: string; hills: string; ground: string }) => (
  <>
    <path fill={sky} d="M40 8h160v106H40z" />
    <path fill={hills} d="M40 62q36-18 74-5t86-7v64H40z" />
    <path fill={ground} d="M40 76q44-16 90-7t70-3v48H40z" />
  </>
);
