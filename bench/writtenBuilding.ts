import { IfcWriter } from "../src/shared/ifc/fixtures/ifcWriter";

const [WALLS, WINDOWS, CLIPPED, PIECES] = [1000, 1500, 200, 1000];
/** Kinds of furniture, each a ball of so many rings. */
const [KINDS, RINGS] = [150, 20];

/**
 * An IFC file of more than 20 MB: 1,000 walls with 1,500 openings, of which 200 are cut by a roof, and 1,000 pieces of
 * furniture that share 150 shapes.
 */
export function writtenBuilding(): string {
  const ifc = new IfcWriter();
  const kinds = Array.from({ length: KINDS }, (_, i) =>
    ifc.add("IFCREPRESENTATIONMAP", ifc.axes(), ifc.shape(ball(ifc, i))),
  );
  for (let i = 0; i < WALLS; i++) {
    const at = ifc.placement([(i % 40) * 6, Math.floor(i / 40) * 4, 0], i % 2 ? [0, 1, 0] : undefined);
    const body = ifc.box(5, 0.25, 3);
    const isClipped = i < CLIPPED;
    const wall = ifc.product(
      "IFCWALL",
      at,
      [isClipped ? ifc.cut(body, ifc.above([0, 0, 2.2], [-1, 0, 6])) : body],
      null,
    );
    for (let k = 0; k < Math.round((WINDOWS / WALLS) * (i + 1)) - Math.round((WINDOWS / WALLS) * i); k++) {
      ifc.opening(wall, at, [ifc.prism([[1 + 2 * k, 0], [2 + 2 * k, 0], [2 + 2 * k, 0.25], [1 + 2 * k, 0.25]], 1.2, 0.8)]); // biome-ignore format: one ring
    }
  }
  for (let i = 0; i < PIECES; i++) {
    const at = ifc.placement([(i % 40) * 6 + 2, Math.floor(i / 40) * 4 + 2, 0]);
    ifc.product("IFCFURNISHINGELEMENT", at, [ifc.copy(kinds[i % KINDS])]);
  }
  return ifc.text();
}

/** As a b-rep, which takes a point, a loop, a bound and a face for each piece of its surface. */
function ball(ifc: IfcWriter, kind: number): string {
  const [rings, around] = [RINGS, 2 * RINGS];
  const points = Array.from({ length: rings + 1 }, (_, i) =>
    Array.from({ length: around }, (_, k) => {
      const [down, turn] = [(Math.PI * i) / rings, (2 * Math.PI * k) / around];
      const radius = 0.3 + 0.002 * kind;
      return ifc.point(
        radius * Math.sin(down) * Math.cos(turn),
        radius * Math.sin(down) * Math.sin(turn),
        radius * (1 + Math.cos(down)),
      );
    }),
  );
  const faces: string[] = [];
  for (let i = 0; i < rings; i++) {
    for (let k = 0; k < around; k++) {
      const next = (k + 1) % around;
      const corners = [points[i][k], points[i + 1][k], points[i + 1][next], points[i][next]];
      const loop = ifc.add("IFCPOLYLOOP", i === 0 ? corners.slice(0, 3) : i === rings - 1 ? [corners[0], corners[1], corners[3]] : corners); // biome-ignore format: short
      faces.push(ifc.add("IFCFACE", [ifc.add("IFCFACEOUTERBOUND", loop, ".T.")]));
    }
  }
  return ifc.add("IFCFACETEDBREP", ifc.add("IFCCLOSEDSHELL", faces));
}
