/*
 * Turns entity records into the group codes and values of a DXF text, one entity for each call of
 * write. That method finds the writer of the kind, whose output begins with head: kind, layer,
 * line type and colour. Polylines and insertions fetch the parts they own from children by their
 * handle. For planes seen from below, mirrored looks at the extrusion and turned negates x, while
 * angles, bulges and scales are adapted by each writer. Records without enough to draw are left
 * out before head, so that no entity is begun in vain.
 */
import type { Point2, Point3 } from "./bits";
import type { DwgDocument, DwgEntity, EntityOf } from "./document";
import { drawnVertices } from "./drawnVertices";
import { clean, type W } from "./groupWriter";
import { splinePoints } from "./splinePoints";

const BY_LAYER = 256;
/** Of an entity, where it names none. */
const LINE_TYPES = ["", "BYBLOCK", "CONTINUOUS"];
/**
 * Used where a text gives 0 as its height.
 */
const TEXT_HEIGHT = 0.2;
/** Longest piece of a paragraph text. */
const PIECE = 250;
/** A spline's points beyond this are damage. */
const FARTHEST = 1e10;

/**
 * Writes entities as the drawing shows them from above: the reader of the text knows no planes seen from below, where
 * x runs to the left and angles turn the other way.
 */
export class EntityWriter {
  /**
   * Counts what write leaves out. Invisible attributes of an insertion are dropped elsewhere and
   * not counted.
   */
  skippedInvisible = 0;
  /** Vertices and attributes are written with the entities that own them. */
  private readonly writers: { [Kind in DwgEntity["t"]]?: (entity: EntityOf<Kind>) => void } = {
    LINE: (line) => this.line(line),
    ARC: (arc) => this.arc(arc),
    CIRCLE: (circle) => this.circle(circle),
    POINT: (point) => this.point(point),
    ELLIPSE: (ellipse) => this.ellipse(ellipse),
    LWPOLYLINE: (line) => this.lightPolyline(line),
    POLYLINE2D: (line) => this.polyline2d(line),
    POLYLINE3D: (line) => this.polyline3d(line),
    SPLINE: (spline) => this.spline(spline),
    // An empty text writes nothing, while an attribute definition is written even then, as it also
    // has a tag and a prompt.
    TEXT: (text) => text.text && this.text(text),
    ATTDEF: (text) => this.text(text),
    MTEXT: (text) => this.paragraphs(text),
    INSERT: (insert) => this.insert(insert),
    DIMENSION: (dimension) => this.dimension(dimension),
    HATCH: (hatch) => this.hatch(hatch),
    SOLID: (solid) => this.solid(solid),
    "3DFACE": (face) => this.face(face),
    MLINE: (lines) => this.multiline(lines),
  };

  constructor(
    private readonly w: W,
    private readonly document: DwgDocument,
    /** Entities by the handle of the polyline or insertion that owns them. */
    private readonly children: ReadonlyMap<number, readonly DwgEntity[]>,
  ) {}

  write(entity: DwgEntity): void {
    if (entity.invisible) {
      this.skippedInvisible++;
      return;
    }
    // Kinds without a writer, such as ATTRIB, are passed over silently. The cast is needed because
    // the type checker can't tie the writer found to the kind of this entity.
    this.writers[entity.t]?.(entity as never);
  }

  private line(line: EntityOf<"LINE">): void {
    const { w } = this;
    const [[x1, y1, z1], [x2, y2, z2]] = [line.p1, line.p2];
    // Both z are left out or both are written: one raised end is enough.
    const isFlat = z1 === 0 && z2 === 0;
    this.head("LINE", line);
    w.g(10, x1);
    w.g(20, y1);
    if (!isFlat) w.g(30, z1);
    w.g(11, x2);
    w.g(21, y2);
    if (!isFlat) w.g(31, z2);
  }

  private arc(arc: EntityOf<"ARC">): void {
    const isMirrored = mirrored(arc.ext);
    this.head("ARC", arc);
    this.point2(10, turned(arc.c, isMirrored));
    this.w.g(40, arc.r);
    // Seen from the other side, an angle a becomes π - a and the arc runs the other way, so its
    // ends change places: 0° to 90° becomes 90° to 180°.
    this.w.g(50, deg(isMirrored ? Math.PI - arc.a1 : arc.a0));
    this.w.g(51, deg(isMirrored ? Math.PI - arc.a0 : arc.a1));
  }

  private circle(circle: EntityOf<"CIRCLE">): void {
    this.head("CIRCLE", circle);
    this.point2(10, turned(circle.c, mirrored(circle.ext)));
    this.w.g(40, circle.r);
  }

  private point(point: EntityOf<"POINT">): void {
    this.head("POINT", point);
    this.point3(10, point.p);
  }

  /** Its centre and axis are never in a plane of its own, only its parameters turn the other way. */
  private ellipse(ellipse: EntityOf<"ELLIPSE">): void {
    const isMirrored = mirrored(ellipse.ext);
    this.head("ELLIPSE", ellipse);
    this.point2(10, ellipse.c);
    this.point2(11, ellipse.major);
    this.w.g(40, ellipse.ratio);
    // The ends also change places, so that the start stays below the end: 0 to 1 becomes -1 to 0.
    this.w.g(41, isMirrored ? -ellipse.a1 : ellipse.a0);
    this.w.g(42, isMirrored ? -ellipse.a0 : ellipse.a1);
  }

  private lightPolyline(line: EntityOf<"LWPOLYLINE">): void {
    const isMirrored = mirrored(line.ext);
    const points = line.pts.map((p) => turned(p, isMirrored));
    // The sign of a bulge tells to which side the arc bends, and that flips with x.
    const bulges = isMirrored ? line.bulges.map((bulge) => -bulge) : line.bulges;
    this.polyline(line, points, bulges, line.closed, line.elev, line.width);
  }

  private polyline2d(line: EntityOf<"POLYLINE2D">): void {
    const isMirrored = mirrored(line.ext);
    // Points and bulges both come from this one list, so that they match by index.
    const vertices = drawnVertices(this.partsOf(line, "VERTEX2D"), line.vertices);
    const points = vertices.map(({ p }) => turned(p, isMirrored));
    const bulges = vertices.map(({ bulge }) => (isMirrored ? -bulge : bulge));
    this.polyline(line, points, bulges, line.closed, line.elev, line.width);
  }

  private polyline3d(line: EntityOf<"POLYLINE3D">): void {
    const { w } = this;
    const vertices = drawnVertices(this.partsOf(line, "VERTEX3D"), line.vertices);
    if (vertices.length < 2) return;
    const layer = this.layerOf(line);
    this.head("POLYLINE", line);
    w.g(66, 1);
    this.point3(10, [0, 0, 0]);
    // 8 marks a 3D polyline and 1 a closed one, together 9. Its vertices carry 32 in the same
    // group.
    w.g(70, line.closed ? 9 : 8);
    for (const { p } of vertices) {
      w.g(0, "VERTEX");
      w.g(8, layer);
      this.point3(10, p);
      w.g(70, 32);
    }
    this.end(layer);
  }

  private spline(spline: EntityOf<"SPLINE">): void {
    const { degree, knots, ctrl, weights, fit } = spline;
    const points = splinePoints(degree, knots, ctrl, weights, fit);
    // One point too far out in x or y drops the whole spline. NaN does so too, since it fails the
    // comparison.
    if (!points.every(([x, y]) => Math.abs(x) <= FARTHEST && Math.abs(y) <= FARTHEST)) return;
    const [height = 0] = points.map(([, , z]) => z);
    // A flat path has one elevation for all its points. A spline that rises or falls is drawn at
    // 0, as it looks from above.
    const isLevel = points.every(([, , z]) => Math.abs(z - height) <= 1e-9);
    this.polyline(spline, points, [], spline.closed, isLevel ? height : 0, 0);
  }

  private multiline(lines: EntityOf<"MLINE">): void {
    // Each parallel line becomes a polyline of its own with the layer and colour of the multiline.
    for (const points of lines.lines) this.polyline(lines, points, [], lines.closed, 0, 0);
  }

  /** Every flat path is written in the newer form of polyline. */
  private polyline(
    entity: DwgEntity,
    points: readonly Plane[],
    bulges: readonly number[],
    closed: boolean,
    elevation: number,
    width: number,
  ): void {
    if (points.length < 2) return;
    const { w } = this;
    this.head("LWPOLYLINE", entity);
    w.g(90, points.length);
    w.g(70, closed ? 1 : 0);
    if (elevation !== 0) w.g(38, elevation);
    if (width !== 0) w.g(43, width);
    points.forEach((point, i) => {
      this.point2(10, point);
      // A missing bulge means a straight segment just as 0 does, so the list may be empty or
      // shorter than the points.
      if (bulges[i]) w.g(42, bulges[i]);
    });
  }

  private text(text: EntityOf<"TEXT" | "ATTDEF" | "ATTRIB">): void {
    const { w } = this;
    const isMirrored = mirrored(text.ext);
    // A text with rotation 0 on a plane seen from below runs to the left, which is 180° from
    // above.
    const rotation = isMirrored ? Math.PI - text.rot : text.rot;
    this.head(text.t, text);
    this.point2(10, turned(text.ins, isMirrored));
    if (text.ins[2] !== 0) w.g(30, text.ins[2]);
    w.g(40, text.height || TEXT_HEIGHT);
    w.g(1, text.text);
    if (rotation !== 0) w.g(50, deg(rotation));
    if (text.t !== "TEXT") {
      w.g(2, text.tag || "TAG");
      if (text.t === "ATTDEF") w.g(3, text.prompt);
      w.g(70, 0);
    }
    if (text.halign !== 0) w.g(72, text.halign);
    // The second point is what an aligned text is placed by, so it is needed as soon as either
    // alignment is set.
    if (text.halign !== 0 || text.valign !== 0) this.point2(11, turned(text.align, isMirrored));
    // In attributes and their definitions 73 is the length of the field, so the vertical alignment
    // moves to 74.
    if (text.valign !== 0) w.g(text.t === "TEXT" ? 73 : 74, text.valign);
  }

  private paragraphs(text: EntityOf<"MTEXT">): void {
    if (!text.text) return;
    const { w } = this;
    this.head("MTEXT", text);
    this.point2(10, text.ins);
    if (text.ins[2] !== 0) w.g(30, text.ins[2]);
    w.g(40, text.height || TEXT_HEIGHT);
    if (text.width !== 0) w.g(41, text.width);
    w.g(71, text.attach || 1);
    const content = clean(text.text);
    let at = 0;
    // All pieces but the last have the code 3. Of 600 characters, two pieces of 250 are written
    // here and 100 remain for code 1; exactly 250 go to code 1 alone.
    for (; content.length - at > PIECE; at += PIECE) w.g(3, content.slice(at, at + PIECE));
    w.g(1, content.slice(at));
    // A direction of zero length has no angle, so the x axis takes its place.
    this.point3(11, text.xdir.some((x) => x !== 0) ? text.xdir : [1, 0, 0]);
    // Without columns the reader sets both to the same width. The groups behind 101 belong to the
    // embedded object, so they must come last.
    if (text.column === text.width) return;
    w.g(101, "Embedded Object");
    w.g(44, text.column);
  }

  /** An array of insertions is written one by one; the first carries the attributes. */
  private insert(insert: EntityOf<"INSERT">): void {
    // Without a named block nothing is written, not even the attributes.
    const name = this.document.blocks.get(insert.block)?.name;
    if (!name) return;
    const { rot, dcol, drow } = insert;
    const [cos, sin] = [Math.cos(rot), Math.sin(rot)];
    // A count of 0 is taken as 1, so that the insertion appears at least once.
    for (let row = 0; row < Math.max(1, insert.rows); row++) {
      for (let column = 0; column < Math.max(1, insert.cols); column++) {
        const [right, up] = [column * dcol, row * drow];
        const [x, y] = insert.ins;
        // The steps run along the turned axes of the insertion. With a rotation of 90°, a place of
        // (10, 0) and a column step of 5, the second column stands at (10, 5).
        const position: Point2 = [x + right * cos - up * sin, y + right * sin + up * cos];
        this.insertAt(position, insert, name, row === 0 && column === 0 ? this.attributesOf(insert) : []);
      }
    }
  }

  private insertAt(
    position: Point2,
    insert: EntityOf<"INSERT">,
    name: string,
    attributes: readonly EntityOf<"ATTRIB">[],
  ): void {
    const { w } = this;
    const isMirrored = mirrored(insert.ext);
    // Negating x equals turning by π - rot and negating the y scale: 30° with a y scale of 2
    // becomes 150° with -2. One without the other would give a wrong picture.
    const rotation = isMirrored ? Math.PI - insert.rot : insert.rot;
    const [scaleX, scaleY, scaleZ] = insert.scale;
    this.head("INSERT", insert);
    // The 66 announces attributes, which SEQEND then has to close. Without attributes neither is
    // written.
    if (attributes.length > 0) w.g(66, 1);
    w.g(2, name);
    this.point2(10, turned(position, isMirrored));
    if (insert.ins[2] !== 0) w.g(30, insert.ins[2]);
    if (scaleX !== 1) w.g(41, scaleX);
    const writtenY = isMirrored ? -scaleY : scaleY;
    if (writtenY !== 1) w.g(42, writtenY);
    if (scaleZ !== 1) w.g(43, scaleZ);
    if (rotation !== 0) w.g(50, deg(rotation));
    if (attributes.length === 0) return;
    for (const attribute of attributes) this.text(attribute);
    this.end(this.layerOf(insert));
  }

  private attributesOf(insert: EntityOf<"INSERT">): EntityOf<"ATTRIB">[] {
    const visible = this.partsOf(insert, "ATTRIB").filter(({ invisible }) => !invisible);
    // The names only select. The attributes keep the order they have in children.
    const named = new Set(insert.attribs);
    // Before 2004 an insertion doesn't name them.
    return named.size > 0 ? visible.filter(({ h }) => named.has(h)) : visible;
  }

  private dimension(dimension: EntityOf<"DIMENSION">): void {
    const { w } = this;
    const block = this.document.blocks.get(dimension.block)?.name;
    this.head("DIMENSION", dimension);
    // Unlike an insertion, a dimension is written without its block too, from its points and
    // measurement.
    if (block) w.g(2, block);
    this.point2(10, dimension.p10);
    this.point2(11, dimension.textMid);
    // A linear dimension gives 32 and an aligned one 33.
    w.g(70, dimension.dimType + 32);
    if (dimension.userText) w.g(1, dimension.userText);
    w.g(42, dimension.measurement);
    this.point2(13, dimension.p13);
    this.point2(14, dimension.p14);
    if (dimension.dimRot !== 0) w.g(50, deg(dimension.dimRot));
  }

  /** Arcs of the boundaries have become chords. */
  private hatch(hatch: EntityOf<"HATCH">): void {
    if (hatch.loops.length === 0) return;
    const { w } = this;
    const isMirrored = mirrored(hatch.ext);
    this.head("HATCH", hatch);
    // Only the elevation counts in this point; x and y are 0.
    this.point3(10, [0, 0, hatch.elev]);
    w.g(2, hatch.pattern || (hatch.solid ? "SOLID" : "ANSI31"));
    w.g(70, hatch.solid ? 1 : 0);
    w.g(71, 0);
    w.g(91, hatch.loops.length);
    for (const loop of hatch.loops) {
      // Each loop is a polyline (2) without bulges (0) and closed (1). The number of its points
      // must match those that follow, and the 0 at its end means no source objects.
      w.g(92, 2);
      w.g(72, 0);
      w.g(73, 1);
      w.g(93, loop.length);
      for (const point of loop) this.point2(10, turned(point, isMirrored));
      w.g(97, 0);
    }
    w.g(75, 0);
    w.g(76, 1);
    w.g(98, 0);
  }

  private solid(solid: EntityOf<"SOLID">): void {
    const isMirrored = mirrored(solid.ext);
    this.head(solid.trace ? "TRACE" : "SOLID", solid);
    solid.pts.forEach((corner, i) => {
      const [x, y] = turned(corner, isMirrored);
      // The corner's index shifts all three codes: the third corner has 12, 22 and 32.
      this.point3(10 + i, [x, y, solid.elev]);
    });
  }

  private face(face: EntityOf<"3DFACE">): void {
    this.head("3DFACE", face);
    face.pts.forEach((corner, i) => {
      this.point3(10 + i, corner);
    });
  }

  private head(type: string, entity: DwgEntity): void {
    this.w.g(0, type);
    this.w.g(8, this.layerOf(entity));
    // 1 and 2 give the fixed names BYBLOCK and CONTINUOUS; a number beyond the list is looked up
    // as a handle. If that is unknown, the group is left out.
    const lineType = LINE_TYPES[entity.lineType] ?? this.document.lineTypes.get(entity.lineType)?.name;
    if (lineType) this.w.g(6, lineType);
    if (entity.lineTypeScale !== 1) this.w.g(48, entity.lineTypeScale);
    if (entity.color !== BY_LAYER) this.w.g(62, entity.color);
  }

  /** Ends the vertices or attributes of an entity. */
  private end(layer: string): void {
    this.w.g(0, "SEQEND");
    this.w.g(8, layer);
  }

  private layerOf(entity: DwgEntity): string {
    // An unknown layer or one without a name falls back on 0, the layer that every drawing has.
    return this.document.layers.get(entity.layer)?.name || "0";
  }

  private partsOf<Kind extends DwgEntity["t"]>(owner: DwgEntity, kind: Kind): EntityOf<Kind>[] {
    const isOfKind = (part: DwgEntity): part is EntityOf<Kind> => part.t === kind;
    // An owner without parts gives an empty list, and parts of another kind are left out.
    return (this.children.get(owner.h) ?? []).filter(isOfKind);
  }

  /**
   * In DXF the code of y is that of x plus 10, and z adds 20: 11, 21, 31.
   */
  private point2(code: number, [x, y]: Plane): void {
    this.w.g(code, x);
    this.w.g(code + 10, y);
  }

  private point3(code: number, [x, y, z]: Point3): void {
    this.w.g(code, x);
    this.w.g(code + 10, y);
    this.w.g(code + 20, z);
  }
}

/** A point of which only x and y count. */
type Plane = Readonly<Point2 | Point3>;

/**
 * Only a plane that clearly faces down counts: -1 does, a steep one with z = -0.3 doesn't.
 */
export const mirrored = (ext: Point3): boolean => ext[2] < -0.5;
/**
 * Drops z, so callers write the elevation themselves: (3, 4, 5) from below becomes (-3, 4).
 */
const turned = ([x, y]: Plane, isMirrored: boolean): Point2 => [isMirrored ? -x : x, y];
export const deg = (r: number): number => (r * 180) / Math.PI;
