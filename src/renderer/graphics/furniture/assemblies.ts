import type { Point3 } from "../../../shared/bim/model";
import type { Outline } from "./moulded";
import type { FurnitureMaterial } from "./palette";
import { box, crown, cylinder, moulded, type Part, rounded } from "./parts";

/** What the parts of a piece are measured by. Metres. */
export interface PieceSize {
  /** The longer side of its footprint. */
  long: number;
  deep: number;
  height: number;
  /** A height no higher than the plan is cut. */
  upTo(height: number): number;
  isCut: boolean;
  /** What a kitchen counter carries when several make one kitchen. */
  counter?: "sink" | "hob" | "plain";
}

type Assembly = (piece: PieceSize) => Part[];

export function assemble(kind: string, piece: PieceSize): Part[] {
  if (Object.hasOwn(ASSEMBLIES, kind)) return ASSEMBLIES[kind](piece);
  const height = piece.upTo(piece.height);
  return [box("wood", [piece.long, piece.deep, height], [0, 0, height / 2])];
}

/** Where two parts would end in one plane and flicker, one is smaller by this. */
const CLEAR = 0.002;

/** Radius of the edges of sanitary ware. */
const GLAZED = 0.02;

const ASSEMBLIES: Readonly<Record<string, Assembly>> = {
  bed({ long, deep }) {
    const throwLength = Math.min(0.7, 0.3 * long);
    return [
      box("woodDark", [long - CLEAR, deep - CLEAR, 0.28], [0, 0, 0.14]),
      rounded("linen", [long - 0.1, deep - 0.1, 0.22], [0, 0, 0.39]),
      box("woodDark", [0.06, deep, 0.95], [-long / 2 + 0.03, 0, 0.475]),
      ...pillows(long, deep),
      rounded("fabricAccent", [throwLength, deep - 0.08, 0.06], [long / 2 - throwLength / 2 - 0.05, 0, 0.53]),
    ];
  },

  sofa: (piece) => seating(piece, (width) => Math.max(1, Math.round(width / 0.65))),
  armchair: (piece) => seating(piece, () => 1),

  table: ({ long, deep }) => [box("wood", [long, deep, 0.04], [0, 0, 0.73]), ...legs(long, deep, 0.71, 0.05)],

  desk({ long, deep }) {
    const drawers = Math.min(0.45, 0.35 * long);
    return [
      box("wood", [long, deep, 0.04], [0, 0, 0.72]),
      ...legs(long, deep, 0.7, 0.05),
      box("wood", [drawers, deep - 0.1, 0.64], [long / 2 - drawers / 2 - 0.02, 0, 0.32]),
    ];
  },

  chair({ long, deep }) {
    const seat = Math.min(deep, long, 0.5);
    return [
      box("wood", [seat, seat, 0.04], [0, 0, 0.45]),
      ...legs(seat, seat, 0.43, 0.035, 0.03),
      box("wood", [0.035, seat, 0.45], [-seat / 2 + 0.02, 0, 0.695]),
    ];
  },

  wardrobe({ long, deep, upTo }) {
    const height = upTo(2.1);
    const doors = Math.max(1, Math.round(long / 0.5));
    const width = long / doors;
    const parts = [box("wood", [long, deep, height], [0, 0, height / 2])];
    for (let door = 0; door < doors; door++) {
      const x = -long / 2 + width * (door + 0.5);
      // Doors open in pairs.
      const handle = x + (door % 2 === 0 ? 1 : -1) * (width / 2 - 0.05);
      parts.push(
        box("woodDark", [width - 0.02, 0.015, height - 0.1], [x, -deep / 2 - 0.008, height / 2]),
        box("steel", [0.02, 0.02, 0.14], [handle, -deep / 2 - 0.03, Math.min(1, height - 0.15)]),
      );
    }
    return parts;
  },

  kitchen({ long, deep, isCut, counter }) {
    const isWhole = !counter && long > 1.2;
    const parts = [
      box("wood", [long, deep, 0.86], [0, 0, 0.43]),
      box("counter", [long + 0.02, deep + 0.02, 0.04], [0, 0, 0.88]),
    ];
    if (isWhole || counter === "sink") parts.push(...sink(isWhole ? -long / 4 : 0, Math.min(0.55, long - 0.1), deep));
    if (isWhole || counter === "hob") parts.push(...hob(isWhole ? long / 4 : 0, Math.min(0.58, long - 0.02), deep));
    // A sink that was drawn alone stands below a window.
    if (!isCut && long > 1) {
      const depth = Math.min(0.35, 0.6 * deep);
      parts.push(box("wood", [long, depth, 0.7], [0, deep / 2 - depth / 2, 1.85]));
    }
    return parts;
  },

  fridge({ long, deep, upTo }) {
    const height = upTo(1.85);
    return [
      box("steel", [long, deep, height], [0, 0, height / 2]),
      box("leg", [0.02, 0.02, Math.min(0.5, 0.4 * height)], [0.3 * long, -deep / 2 - 0.015, 0.6 * height]),
    ];
  },

  wc({ long, deep }) {
    const width = Math.min(deep, 0.38);
    const tank = Math.min(0.2, 0.3 * long);
    const seat = long - tank - 0.02;
    const x = long / 2 - seat / 2;
    // The foot reaches under the cistern.
    const foot = 0.75 * long;
    const footX = -long / 2 + 0.02 + foot / 2;
    return [
      moulded(
        "ceramic",
        [
          [0, foot, 0.6 * width, footX],
          [0, foot, 0.6 * width, footX],
          [0.14, 0.94 * foot, 0.54 * width, footX],
          [0.3, 0.93 * long, 0.86 * width],
          [0.38, long - 0.01, width - 0.01],
          [0.395, long - 0.02, width - 0.02],
        ],
        2.8,
      ),
      moulded(
        "ceramic",
        [
          [0.4, seat - 0.01, width - 0.01, x],
          [0.405, seat, width, x],
          [0.425, seat, width, x],
          [0.435, seat - 0.03, width - 0.03, x],
        ],
        2.4,
      ),
      rounded("ceramic", [tank, Math.min(deep, 0.4), 0.4], [-long / 2 + tank / 2, 0, 0.59], GLAZED),
      cylinder("steel", 0.02, 0.008, [-long / 2 + tank / 2, 0, 0.793], 16),
    ];
  },

  basin({ long, deep }) {
    const bowls = long > 1.3 ? 2 : 1;
    const length = Math.min(0.44, long / bowls - 0.08);
    const width = Math.min(0.34, deep - 0.11);
    return [
      box("wood", [long - 0.02, deep - 0.02, 0.72], [0, 0, 0.36]),
      rounded("ceramic", [long, deep, 0.05], [0, 0, 0.745], 0.01),
      ...Array.from({ length: bowls }, (_, i) => (long * (i + 0.5)) / bowls - long / 2).flatMap((x) => [
        washBowl(length, width, [x, -0.03, 0.77]),
        ...tap([x, deep / 2 - 0.045, 0.77], 0.22),
      ]),
    ];
  },

  bath: ({ long, deep }) => [
    moulded(
      "ceramic",
      [
        [0, long - 0.04, deep - 0.04],
        [0, long - 0.04, deep - 0.04],
        [0.5, long - 0.02, deep - 0.02],
        [0.52, long, deep],
        [0.54, long, deep],
        [0.55, long - 0.01, deep - 0.01],
        [0.55, long - 0.13, deep - 0.13],
        [0.54, long - 0.15, deep - 0.15],
        [0.25, long - 0.26, deep - 0.21],
        [0.16, long - 0.38, deep - 0.3],
      ],
      7,
    ),
    cylinder("steel", 0.025, 0.006, [-long / 2 + 0.3, 0, 0.163], 16),
    ...tap([0, deep / 2 - 0.035, 0.55], 0.12),
  ],

  shower({ long, deep, upTo, isCut }) {
    const glass = upTo(2);
    const parts = [
      box("ceramic", [long, deep, 0.06], [0, 0, 0.03]),
      box("glass", [long, 0.01, glass], [0, -deep / 2, glass / 2]),
      box("glass", [0.01, deep, glass], [long / 2, 0, glass / 2]),
    ];
    if (isCut) return [...parts, cylinder("steel", 0.035, 0.012, [0, 0, 0.066], 16)];
    return [
      ...parts,
      cylinder("steel", 0.012, 1, [-long / 2 + 0.05, deep / 2 - 0.05, 1.6], 10),
      cylinder("steel", 0.1, 0.02, [-long / 2 + 0.2, deep / 2 - 0.2, 2.1], 20),
    ];
  },

  tree({ long, deep }) {
    const radius = Math.min(long, deep) / 2;
    const height = Math.max(2.5, Math.min(7, 2.2 * radius));
    const trunk = 0.45 * height;
    return [
      cylinder("trunk", Math.max(0.08, 0.08 * radius), trunk, [0, 0, trunk / 2], 10),
      crown(radius, [0, 0, trunk + 0.8 * radius]),
      crown(0.7 * radius, [0.35 * radius, -0.2 * radius, trunk + 1.3 * radius]),
    ];
  },

  nightstand: ({ long, deep }) => [
    box("wood", [long, deep, 0.46], [0, 0, 0.23]),
    box("woodDark", [long + 0.01, deep + 0.01, 0.03], [0, 0, 0.475]),
  ],

  stool({ long, deep }) {
    const radius = Math.min(long, deep) / 2;
    return [
      cylinder("wood", radius, 0.05, [0, 0, 0.43], 20),
      cylinder("leg", Math.max(0.02, 0.18 * radius), 0.4, [0, 0, 0.2], 10),
    ];
  },

  round_table({ long, deep }) {
    const radius = Math.min(long, deep) / 2;
    return [
      cylinder("wood", radius, 0.04, [0, 0, 0.73], 36),
      cylinder("leg", Math.max(0.04, 0.12 * radius), 0.7, [0, 0, 0.35], 14),
      cylinder("leg", 0.45 * radius, 0.03, [0, 0, 0.015], 20),
    ];
  },

  coffee_table: ({ long, deep }) => [box("wood", [long, deep, 0.04], [0, 0, 0.38]), ...legs(long, deep, 0.36, 0.04)],

  shelf({ long, deep, upTo }) {
    const height = upTo(1.8);
    const parts = [box("wood", [long, deep, height], [0, 0, height / 2])];
    for (let z = 0.4; z < height - 0.1; z += 0.4) {
      parts.push(box("woodDark", [long - 0.04, 0.012, 0.02], [0, -deep / 2 - 0.006, z]));
    }
    return parts;
  },

  tv_unit({ long, deep }) {
    const screen = Math.min(0.75 * long, 1.5);
    const height = Math.min(0.6, 0.56 * screen);
    return [
      box("wood", [long, deep, 0.45], [0, 0, 0.225]),
      box("counter", [screen, 0.04, height], [0, deep / 2 - 0.06, 0.49 + height / 2]),
    ];
  },

  appliance({ long, deep, upTo }) {
    const height = upTo(0.85);
    const front = -deep / 2;
    const door = Math.min(0.4, 0.7 * long, 0.6 * height);
    return [
      rounded("ceramic", [long, deep - 0.02, height], [0, 0.01, height / 2], 0.01),
      box("counter", [long - 0.04, 0.012, 0.07], [0, front + 0.008, height - 0.07]),
      porthole("steel", door, [0, front + 0.015, 0.42 * height]),
      porthole("counter", 0.78 * door, [0, front + 0.01, 0.42 * height]),
    ];
  },

  rug: ({ long, deep }) => [
    box("rug", [long, deep, 0.012], [0, 0, 0.012]),
    box("rugField", [long - 0.16, deep - 0.16, 0.004], [0, 0, 0.02]),
  ],

  plant({ long, deep }) {
    const radius = Math.max(0.12, Math.min(long, deep) / 2);
    const leaves = Math.min(0.45, radius);
    const [x, y] = [Math.min(0.15, 0.3 * radius), -Math.min(0.1, 0.2 * radius)];
    return [
      cylinder("pot", Math.min(0.2, 0.6 * radius), 0.3, [0, 0, 0.15], 16),
      crown(leaves, [0, 0, 0.3 + 0.85 * leaves]),
      crown(Math.min(0.3, 0.7 * radius), [x, y, 0.3 + 1.5 * leaves]),
    ];
  },
};

/** Four square legs, set in from the corners of a top. */
function legs(long: number, deep: number, height: number, size: number, inset = 0.06): Part[] {
  const x = long / 2 - inset - size / 2;
  const y = deep / 2 - inset - size / 2;
  return [
    [-x, -y],
    [-x, y],
    [x, -y],
    [x, y],
  ].map(([legX, legY]) => box("leg", [size, size, height], [legX, legY, height / 2]));
}

function pillows(long: number, deep: number): Part[] {
  const x = -long / 2 + 0.35;
  if (deep <= 1.2) return [rounded("pillow", [0.45, deep - 0.3, 0.12], [x, 0, 0.56])];
  const width = (deep - 0.3) / 2;
  return [-1, 1].map((side) => rounded("pillow", [0.45, width, 0.12], [x, side * (width / 2 + 0.05), 0.56]));
}

function seating({ long, deep }: PieceSize, cushionsIn: (width: number) => number): Part[] {
  const back = Math.min(0.22, 0.3 * deep);
  const arm = Math.min(0.16, 0.12 * long);
  const seat = long - 2 * arm;
  const count = cushionsIn(seat);
  const width = seat / count;
  return [
    box("woodDark", [long, deep, 0.12], [0, 0, 0.06]),
    rounded("fabric", [seat, deep - back, 0.3], [0, -back / 2, 0.27]),
    rounded("fabric", [seat, back - CLEAR, 0.85], [0, deep / 2 - back / 2, 0.425]),
    ...[-1, 1].map((side) =>
      rounded("fabric", [arm - CLEAR, deep - CLEAR, 0.62], [side * (long / 2 - arm / 2), 0, 0.31]),
    ),
    ...Array.from({ length: count }, (_, i) =>
      rounded(
        "fabricAccent",
        [width - 0.04, deep - back - 0.06, 0.1],
        [-long / 2 + arm + width * (i + 0.5), -back / 2, 0.47],
      ),
    ),
  ];
}

/** Stands on its board, open to above. */
const washBowl = (length: number, width: number, at: Point3): Part =>
  moulded(
    "ceramic",
    [
      [0, 0.6 * length, 0.6 * width],
      [0.05, 0.86 * length, 0.86 * width],
      [0.115, length, width],
      [0.12, length - 0.008, width - 0.008],
      [0.115, length - 0.02, width - 0.02],
      [0.05, 0.8 * length, 0.8 * width],
      [0.02, 0.4 * length, 0.4 * width],
    ],
    2.4,
    at,
  );

/** On a board or a rim, its spout towards the front. */
const tap = ([x, y, z]: Point3, height: number): Part[] => [
  cylinder("steel", 0.014, height, [x, y, z + height / 2], 12),
  box("steel", [0.02, 0.13, 0.016], [x, y - 0.055, z + height - 0.01]),
];

/** A round plate in an upright front. */
const porthole = (material: FurnitureMaterial, diameter: number, at: Point3): Part =>
  moulded(
    material,
    Array.from({ length: 13 }, (_, i): Outline => {
      const angle = (Math.PI * i) / 12;
      return [(-diameter / 2) * Math.cos(angle), Math.max(0.02, diameter * Math.sin(angle)), 0.02];
    }),
    12,
    at,
  );

/** Let into a worktop: a steel rim round a dark hollow. */
const sink = (x: number, length: number, deep: number): Part[] => {
  const width = Math.min(0.42, deep - 0.12);
  return [
    moulded(
      "steel",
      [
        [0, length, width],
        [0.006, length, width],
        [0.006, length - 0.05, width - 0.05],
        [0.0005, length - 0.06, width - 0.06],
      ],
      9,
      [x, -0.02, 0.9],
    ),
    rounded("leg", [length - 0.06, width - 0.06, 0.004], [x, -0.02, 0.902], 0.03),
    cylinder("steel", 0.035, 0.002, [x, -0.02, 0.905], 16),
    ...tap([x, deep / 2 - 0.045, 0.9], 0.24),
  ];
};

/** A glass plate with four burners. */
function hob(x: number, length: number, deep: number): Part[] {
  const y = 0.1 * Math.min(1, deep / 0.6);
  return [
    box("counter", [length, Math.min(0.5, deep - 0.1), 0.01], [x, 0, 0.906]),
    ...[-0.24, 0.24].flatMap((side) =>
      [-y, y].map((across) => cylinder("steel", 0.07, 0.01, [x + side * length, across, 0.915], 20)),
    ),
  ];
}
