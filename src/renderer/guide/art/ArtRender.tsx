/*
 * Shows the coloured `House` in a sunny landscape inside a rounded frame, with a camera sign in
 * the corner. Everything in the landscape is clipped to the frame, while the border is stroked
 * afterwards, outside the clip, which would cut off half its width.
 */
import { Caption, Drawing } from "./Drawing";
import { Cypress, House } from "./House";

/**
 * The dark shadow starts on the foot of the house's side wall, from (85.6, 82.5) to (139.1,
 * 109.8), so it must move along with `House`.
 */
export const ArtRender = () => (
  <Drawing label="Φωτορεαλισμός">
    <clipPath id="frame">
      <rect x="26" y="10" width="188" height="126" rx="7" />
    </clipPath>
    <g clipPath="url(#frame)">
      <path fill="url(#gSky)" d="M26 10h188v126H26z" />
      <circle cx="190" cy="32" r="12" fill="url(#gAccent)" filter="url(#glow)" />
      <path fill="#2f7346" d="M26 72q34-18 78-6t110-4v74H26z" />
      <path fill="url(#gGreen)" d="M26 84q50-18 104-9t84-3v64H26z" />
      <Cypress x={40} y={60} height={36} width={6.1} />
      <Cypress x={54} y={64} height={28} width={4.8} />
      <path fill="#14161a" fillOpacity=".3" d="M139.1 109.8L85.6 82.5L61.1 85.2L76 104.9L114.5 112.5Z" />
      <House />
      <Cypress x={196} y={78} height={30} width={5.1} />
    </g>
    <rect x="26" y="10" width="188" height="126" rx="7" fill="none" stroke="#333a45" strokeWidth="2" />
    <path
      fill="#14161a"
      fillOpacity=".75"
      d="M36 22a3 3 0 0 1 3-3h4l2-3h8l2 3h4a3 3 0 0 1 3 3v11a3 3 0 0 1-3 3H39a3 3 0 0 1-3-3z"
    />
    <circle cx="49" cy="27" r="5" fill="none" stroke="#e8eaee" strokeWidth="1.8" />
    <Caption>path tracing · φυσικός ήλιος · βάθος πεδίου · αξιολόγηση από Claude</Caption>
  </Drawing>
);
