/**
 * Holds the house and the tree that several drawings share. `House` paints fixed shapes with one
 * of two palettes, so both looks match point for point and callers place it with a transform.
 * `Cypress` stretches a shape one unit high to the size asked for, with its tip at the given
 * point.
 */
const PAINTED = {
  side: "#c9ced8",
  front: "#fbf8f1",
  roof: "#b25a3c",
  eaves: "#8c432b",
  glass: "#4cc9f0",
  door: "#7a4a2c",
};
/**
 * Typed after `PAINTED`, so a colour added there is required here as well.
 */
const PLAIN: typeof PAINTED = {
  side: "#8a93a5",
  front: "#b4bccb",
  roof: "#6b7487",
  eaves: "#525d70",
  glass: "#39414f",
  door: "#39414f",
};

/** The house of the render and of the AI image; plain, it is the model that both begin with. */
export function House({ plain }: { plain?: boolean }) {
  // Without `plain` the painted colours apply, and nine lines divide the roof into ten strips:
  // each starts about 6 right of and 3 below the last, from (100.6, 20) to (160.5, 50.5).
  const { side, front, roof, eaves, glass, door } = plain ? PLAIN : PAINTED;
  return (
    <>
      <path fill={side} d="M85.6 82.5L139.1 109.8L139.1 79.8L85.6 52.5Z" />
      <path fill={front} d="M139.1 109.8L175.5 91.2L175.5 61.2L157.3 48.9L139.1 79.8Z" />
      <path fill={eaves} d="M181.9 65.1L160.5 50.5L160.5 53.7L181.9 68.2Z" />
      <path fill={roof} d="M100.6 20L160.5 50.5L139.1 86.8L79.2 56.3Z" />
      <path fill={eaves} d="M79.2 56.3L139.1 86.8L160.5 50.5L160.5 53.7L139.1 90L79.2 59.5Z" />
      <path fill={glass} d="M94.2 76.1L107 82.6L107 71.8L94.2 65.3ZM117.7 88.1L130.6 94.6L130.6 83.8L117.7 77.3Z" />
      <path fill={door} d="M151.9 103.2L162.6 97.8L162.6 78.6L151.9 84Z" />
      {!plain && (
        <path
          fill="none"
          stroke="#14161a"
          strokeOpacity=".2"
          strokeWidth=".8"
          d="M106.6 23.1L85.2 59.4M112.6 26.1L91.2 62.4M118.6 29.2L97.2 65.5M124.6 32.2L103.2 68.5M130.6 35.3L109.2 71.6M136.5 38.3L115.2 74.6M142.5 41.4L121.1 77.7M148.5 44.4L127.1 80.7M154.5 47.5L133.1 83.8"
        />
      )}
    </>
  );
}

/** A cypress by the place of its tip, its height and half its width. */
export const Cypress = ({ x, y, height, width }: { x: number; y: number; height: number; width: number }) => (
  <g transform={`translate(${x} ${y}) scale(${width} ${height})`}>
    <path fill="#2f7346" d="M0 0c1 .35 1 .85 0 1c-1-.15-1-.65 0-1z" />
    <path fill="#3b8f55" d="M0 0c1 .35 1 .85 0 1z" />
  </g>
);
