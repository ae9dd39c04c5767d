import type { Ring } from "../../geometry/polygon";
import { dist, norm, type Point, sub } from "../../geometry/vector";
import type { Point3 } from "../../geometry/vector3";
import { real, Step } from "./stepWriter";

export type ShapeType = "SweptSolid" | "SurfaceModel" | "Tessellation";

/** Metres: a box is never shorter. */
const SHORTEST = 0.01;

const numbers = (values: readonly number[]): string => `(${values.map(real).join()})`;

/** Placements and bodies. Each call adds entities and answers the number of the last one, in metres with z up. */
export class IfcShapes {
  readonly step = new Step();
  /** Shared by all that needs them. */
  protected origin = 0;
  protected up = 0;
  protected body = 0;

  point = (...at: Point | Point3): number => this.step.add(`IFCCARTESIANPOINT(${numbers(at)})`);
  protected direction = (...d: Point | Point3): number => this.step.add(`IFCDIRECTION(${numbers(d)})`);

  /** x runs along a plan direction, or the parent's. */
  placement3d(at: Point3, along?: Point): number {
    const point = this.point(...at);
    if (!along) return this.step.add(`IFCAXIS2PLACEMENT3D(#${point},$,$)`);
    const x = this.direction(...along, 0);
    return this.step.add(`IFCAXIS2PLACEMENT3D(#${point},#${this.up},#${x})`);
  }

  localPlacement(parent: number | undefined, at: Point3, along?: Point): number {
    const placement = this.placement3d(at, along);
    return this.step.add(`IFCLOCALPLACEMENT(${parent === undefined ? "$" : `#${parent}`},#${placement})`);
  }

  /** From x = 0 to the length, with y = 0 in its middle, unless the centre lies elsewhere. */
  extrudedRect(length: number, width: number, depth: number, cx = length / 2, cy = 0): number {
    const at = this.step.add(`IFCAXIS2PLACEMENT2D(#${this.point(cx, cy)},$)`);
    const profile = this.rectangle(at, length, width);
    return this.extruded(profile, this.step.add(`IFCAXIS2PLACEMENT3D(#${this.origin},$,$)`), depth);
  }

  polyCurve(ring: Ring): number {
    const points = ring.map((p) => this.point(...p));
    return this.step.add(`IFCPOLYLINE(${this.step.list([...points, points[0]])})`);
  }

  extrudedPoly(ring: Ring, depth: number, z = 0, holes: readonly Ring[] = []): number {
    const outer = this.polyCurve(ring);
    const inner = holes.map((hole) => this.polyCurve(hole));
    const profile = this.step.add(
      inner.length > 0
        ? `IFCARBITRARYPROFILEDEFWITHVOIDS(.AREA.,$,#${outer},${this.step.list(inner)})`
        : `IFCARBITRARYCLOSEDPROFILEDEF(.AREA.,$,#${outer})`,
    );
    return this.extruded(profile, this.placement3d([0, 0, z]), depth);
  }

  /** Stands on the line from a to b. */
  segmentBox(a: Point, b: Point, thickness: number, height: number, z = 0): number {
    const middle = this.point((a[0] + b[0]) / 2, (a[1] + b[1]) / 2);
    const along = this.direction(...norm(sub(b, a)));
    const at = this.step.add(`IFCAXIS2PLACEMENT2D(#${middle},#${along})`);
    const profile = this.rectangle(at, Math.max(SHORTEST, dist(a, b)), thickness);
    return this.extruded(profile, this.placement3d([0, 0, z]), height);
  }

  private rectangle(at: number, length: number, width: number): number {
    return this.step.add(`IFCRECTANGLEPROFILEDEF(.AREA.,$,#${at},${real(length)},${real(width)})`);
  }

  private extruded(profile: number, at: number, depth: number): number {
    return this.step.add(`IFCEXTRUDEDAREASOLID(#${profile},#${at},#${this.up},${real(depth)})`);
  }

  /** x, y, z per vertex; three vertices a triangle, counted from 0. */
  faceSet(positions: ArrayLike<number>, indices: ArrayLike<number>): number {
    const points = this.step.addLarge((line) => {
      line.text("IFCCARTESIANPOINTLIST3D((");
      for (let i = 0; i + 2 < positions.length; i += 3) {
        line
          .text(i > 0 ? ",(" : "(")
          .number(positions[i])
          .text(",")
          .number(positions[i + 1]);
        line
          .text(",")
          .number(positions[i + 2])
          .text(")");
      }
      line.text("))");
    });
    return this.step.addLarge((line) => {
      line.text("IFCTRIANGULATEDFACESET(#").integer(points).text(",$,.F.,(");
      for (let i = 0; i + 2 < indices.length; i += 3) {
        line
          .text(i > 0 ? ",(" : "(")
          .integer(indices[i] + 1)
          .text(",")
          .integer(indices[i + 1] + 1);
        line
          .text(",")
          .integer(indices[i + 2] + 1)
          .text(")");
      }
      line.text("),$)");
    });
  }

  shapeOf(items: number | number[], type: ShapeType = "SweptSolid"): number {
    return this.representation("Body", type, [items].flat());
  }

  representation(identifier: string, type: string, items: readonly number[]): number {
    const shape = this.step.add(
      `IFCSHAPEREPRESENTATION(#${this.body},'${identifier}','${type}',${this.step.list(items)})`,
    );
    return this.step.add(`IFCPRODUCTDEFINITIONSHAPE($,$,(#${shape}))`);
  }
}
