/*
 * Draws two rows of four numbered steps, one that starts from a plan and one that starts from a
 * model. Each row is a list of names with small pictures, and `Road` turns a list into circles on
 * a line. The order in a list gives both the number and the place, and the first step stands out
 * as the start.
 */
import type { ReactNode } from "react";
import { Drawing } from "./Drawing";

/**
 * Left open at the end so that more strokes can be appended, each with its own `M`. The first step
 * adds `M12.5 10v4.5`, which carries on the inner wall that stopped at 6.5 and leaves an opening
 * of 3.5.
 */
const PLAN = "M2 1.5h18v13H2zM12.5 1.5v5";
/**
 * The lower corners have the radius 2 of the frame in `View`, so the green doesn't stick out of
 * it.
 */
const HILLS = "M1 12.5h20a2 2 0 0 1-2 2H3a2 2 0 0 1-2-2z";

/**
 * The children are painted last, so the sun or the star lies over the sky.
 */
const View = ({ children }: { children?: ReactNode }) => (
  <>
    <rect x="1" y=".5" width="20" height="14" rx="2" fill="url(#gSky)" />
    <path fill="#efece4" d="M5 8.5h7v4H5z" />
    <path fill="#b25a3c" d="m4 8.5 4.5-3.5L13 8.5z" />
    <path fill="#3b8f55" d={HILLS} />
    {children}
  </>
);

/** What each step works on, 22 wide. */
const FROM_PLAN: readonly (readonly [name: string, sign: ReactNode])[] = [
  ["Κάτοψη", <path key="" fill="none" stroke="#e8eaee" strokeWidth="1.3" d={`${PLAN}M12.5 10v4.5M2 8.5h6`} />],
  [
    "Έλεγχος",
    <g key="" fill="none">
      <path stroke="#9aa3b2" strokeWidth="1.3" d={PLAN} />
      <path stroke="#5ec27a" strokeWidth="2" d="M6.5 9.5 10 13l7-8" />
    </g>,
  ],
  [
    "3D κάτοψη",
    <g key="">
      <path fill="#dfe4ec" d="M11 3L19.4 7.3L11 11.5L2.6 7.3Z" />
      <path fill="#525d70" d="M2.6 7.3L11 11.5L11 13.7L2.6 9.4Z" />
      <path fill="#39414f" d="M11 11.5L19.4 7.3L19.4 9.4L11 13.7Z" />
      <path fill="#b8905f" d="M11 3.7L14.5 5.5L7.5 9L4.1 7.3Z" />
      <path fill="#4cc9f0" d="M15.2 5.9L17.9 7.3L11 10.8L8.3 9.4Z" />
    </g>,
  ],
  [
    "Εξαγωγή",
    <g key="">
      <path fill="#23272f" stroke="#9aa3b2" strokeWidth="1.3" d="M5 .8h8.5L17 4.3v10.9H5z" />
      <path fill="none" stroke="#f3c46b" strokeWidth="1.5" d="M11 5.5v6M8.5 9l2.5 2.6L13.5 9" />
    </g>,
  ],
];

/**
 * Shares the type of `FROM_PLAN` so that `Road` takes either. Names must differ within a list, as
 * they are the React keys.
 */
const FROM_MODEL: typeof FROM_PLAN = [
  [
    "Μοντέλο",
    <g key="">
      <path fill="#525d70" d="M3.4 8.9L11 12.7L11 7.7L3.4 3.9Z" />
      <path fill="#39414f" d="M11 12.7L18.6 8.9L18.6 3.9L11 7.7Z" />
      <path fill="#dfe4ec" d="M11 0L18.6 3.9L11 7.7L3.4 3.9Z" />
    </g>,
  ],
  [
    "Σκηνή",
    <g key="">
      <rect x="1" y="6" width="8" height="8" rx="2" fill="#b25a3c" />
      <rect x="10.5" y="6" width="8" height="8" rx="2" fill="#efece4" />
      <circle cx="17.5" cy="3.5" r="3.5" fill="#f3c46b" />
    </g>,
  ],
  [
    "Render",
    <View key="">
      <circle cx="17" cy="4.5" r="2" fill="#f3c46b" />
    </View>,
  ],
  [
    "AI εικόνα",
    <View key="">
      <path fill="#f3c46b" d="M17 .6L18.3 3.7L21.4 5L18.3 6.3L17 9.4L15.7 6.3L12.6 5L15.7 3.7Z" />
    </View>,
  ],
];

/**
 * A row reaches from its names, 19 above `y`, to its pictures, which begin 16 below it and are
 * about 15 high. The first row thus ends near 83, clear of the dividing line at 88.5 and of the
 * names at 99.
 */
export const ArtPipeline = () => (
  <Drawing label="Οι δύο δρόμοι: 3D κάτοψη από σχέδιο, φωτορεαλισμός από μοντέλο">
    <path stroke="#333a45" d="M27 88.5h186" />
    <Road y={52} steps={FROM_PLAN} />
    <Road y={118} steps={FROM_MODEL} />
  </Drawing>
);

/**
 * Steps stand at 40, 94, 148 and 202, and the line is drawn to 202, so it fits four of them; a
 * fifth would land at 256, outside the 240 wide view. The line comes first and the filled circles
 * cover it. Pictures are 22 wide, hence the shift by -11 to centre them.
 */
const Road = ({ y, steps }: { y: number; steps: typeof FROM_PLAN }) => (
  <>
    {/* Not quite level: a gradient has no extent along a level line, and paints nothing. */}
    <path stroke="url(#gCool)" strokeWidth="2" d={`M40 ${y}L202 ${y + 0.1}`} />
    {steps.map(([name, sign], index) => {
      // Only the first step gets the warm fill, the glow and the bright name. For the others
      // `filter` is undefined and React leaves the attribute out.
      const isFirst = index === 0;
      return (
        <g key={name} transform={`translate(${40 + index * 54} ${y})`} textAnchor="middle">
          <text y="-19" fill={isFirst ? "#e8eaee" : "#9aa3b2"} fontSize="8" fontWeight="550">
            {name}
          </text>
          <circle
            r="13"
            fill={isFirst ? "url(#gAccent)" : "#1b1e24"}
            stroke={isFirst ? "#f3c46b" : "#5e7cf0"}
            strokeWidth="1.5"
            filter={isFirst ? "url(#glow)" : undefined}
          />
          <text y="4" fill={isFirst ? "#14161a" : "#e8eaee"} fontSize="11.5" fontWeight="650">
            {index + 1}
          </text>
          <g transform="translate(-11 16)">{sign}</g>
        </g>
      );
    })}
  </>
);
