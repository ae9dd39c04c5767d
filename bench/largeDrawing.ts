import { arc, circle, dimension, dxf, hatch, insert, line, polyline, text } from "../src/shared/dxf/fixtures/drawing";

/**
 * A plan as large offices draw them: rooms with walls, doors, furniture, hatches, labels and dimensions. One room has
 * twenty entities; 200,000 entities make 23 MB of text.
 */
export function largeDrawing(entityCount: number): string {
  const rooms = Math.ceil(entityCount / 20);
  const columns = Math.ceil(Math.sqrt(rooms));
  const entities: string[] = [];
  for (let i = 0; i < rooms; i++) {
    const x = (i % columns) * 5123.4567891234;
    const y = Math.floor(i / columns) * 4234.5678912345;
    for (const entity of room(i, x, y)) entities.push(entity);
  }
  return dxf({
    units: 4,
    layers: ["A-WALL", "A-DOOR", "A-GLAZ", "A-FURN", "A-HATCH", "A-TEXT", "A-DIMS"],
    blocks: {
      CHAIR: [polyline("0 0, 450 0, 450 450, 0 450", "0", { closed: true }), arc("225 225", 200, 0, 180)],
      TABLE: [insert("CHAIR", "0 -500"), insert("CHAIR", "900 -500"), polyline("0 0, 1600 0, 1600 800, 0 800")],
    },
    entities: entities.slice(0, entityCount),
  });
}

function room(index: number, x: number, y: number): string[] {
  // Coordinates have as many digits as CAD programs write.
  const at = (dx: number, dy: number) => `${(x + dx).toPrecision(16)} ${(y + dy).toPrecision(16)}`;
  const box = (dx: number, dy: number, width: number, depth: number) =>
    [at(dx, dy), at(dx + width, dy), at(dx + width, dy + depth), at(dx, dy + depth)].join(",");
  const wall = (dx: number, dy: number, ex: number, ey: number) => line(`${at(dx, dy)}, ${at(ex, ey)}`, "A-WALL");
  return [
    wall(0, 0, 5000, 0),
    wall(0, 250, 5000, 250),
    wall(0, 0, 0, 4000),
    wall(250, 0, 250, 4000),
    wall(0, 4000, 3000, 4000),
    wall(0, 3900, 3000, 3900),
    wall(3900, 4000, 5000, 4000),
    wall(3900, 3900, 5000, 3900),
    polyline(box(3000, 3900, 900, 50), "A-DOOR", { closed: true }),
    arc(at(3000, 3900), 900, 270, 360, "A-DOOR"),
    polyline(box(1500, 0, 1400, 250), "A-GLAZ", { closed: true }),
    polyline(`${at(600, 600)}, ${at(1600, 600)}, ${at(1600, 1100)}`, "A-FURN", { bulges: [0.25] }),
    circle(at(4200, 900), 350.25, "A-FURN"),
    insert("CHAIR", at(1200, 1500), "A-FURN", { angle: (index * 7) % 360 }),
    insert("TABLE", at(2200, 1900), "A-FURN", { angle: 90 }),
    hatch(box(0, 0, 250, 4000), "A-HATCH", "ANSI31"),
    text(`ΓΡΑΦΕΙΟ ${index + 1}`, at(2000, 2500), "A-TEXT", 200),
    text("19.35 m²", at(2000, 2200), "A-TEXT", 150),
    dimension(`${at(0, -500)}, ${at(5000, -500)}`, "A-DIMS"),
    dimension(`${at(-500, 0)}, ${at(-500, 4000)}`, "A-DIMS", "4.00"),
  ];
}
