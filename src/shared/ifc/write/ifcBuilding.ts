import type { BimModel } from "../../bim/model";
import type { Point } from "../../geometry/vector";
import type { Point3 } from "../../geometry/vector3";
import { IfcShapes } from "./ifcShapes";
import { ifcGuid, real, str } from "./stepWriter";

export interface IfcNames {
  projectName: string;
  author: string;
  organization: string;
  siteName: string;
  buildingName: string;
  /** Clockwise from the drawing's +y axis. */
  northAngleDeg: number;
}

const MATERIALS = {
  concrete: "Σκυρόδεμα",
  masonry: "Τοιχοποιία",
  gypsum: "Γυψοσανίδα",
  wood: "Ξύλο",
  glass: "Υαλοπίνακας",
};
export type IfcMaterial = keyof typeof MATERIALS;

/** A storey or the site, and what stands on it. */
export interface IfcPlace {
  id: number;
  placement: number;
  elevation: number;
  elements: number[];
  spaces: number[];
}

/** A thing with a body. */
export interface Product {
  type: string;
  name: string;
  description?: string;
  /** Of its own axes, from the place it stands in; metres. */
  at?: Point3;
  along?: Point;
  shape: number;
  /** Its tag and what follows it. */
  more: string;
  material?: IfcMaterial;
}

/** A file with its project, site, building and storeys; elements are added to it, and `close` ties them together. */
export class IfcBuilding extends IfcShapes {
  readonly site: IfcPlace;
  readonly storeys: IfcPlace[];
  private readonly owner: number;
  private readonly materials = new Map<IfcMaterial, number>();
  /** In the order of their first use. */
  private readonly madeOf = new Map<IfcMaterial, number[]>();

  constructor(
    { storeys, groundLevel }: Pick<BimModel, "storeys" | "groundLevel">,
    names: IfcNames,
    unixSeconds: number,
  ) {
    super();
    const { step } = this;
    const person = step.add(`IFCPERSON($,${str(names.author)},$,$,$,$,$,$)`);
    const organization = step.add(`IFCORGANIZATION($,${str(names.organization)},$,$,$)`);
    const both = step.add(`IFCPERSONANDORGANIZATION(#${person},#${organization},$)`);
    const application = step.add(`IFCAPPLICATION(#${organization},'0.1',${str("Tirva (Tirva) DXF→BIM")},'Tirva')`);
    this.owner = step.add(`IFCOWNERHISTORY(#${both},#${application},$,.ADDED.,$,$,$,${unixSeconds})`);
    const units = [
      "LENGTHUNIT.,$,.METRE",
      "AREAUNIT.,$,.SQUARE_METRE",
      "VOLUMEUNIT.,$,.CUBIC_METRE",
      "PLANEANGLEUNIT.,$,.RADIAN",
    ].map((unit) => step.add(`IFCSIUNIT(*,.${unit}.)`));
    const assignment = step.add(`IFCUNITASSIGNMENT(${step.list(units)})`);

    this.origin = this.point(0, 0, 0);
    this.up = this.direction(0, 0, 1);
    const world = step.add(`IFCAXIS2PLACEMENT3D(#${this.origin},#${this.up},#${this.direction(1, 0, 0)})`);
    const angle = (names.northAngleDeg * Math.PI) / 180;
    const north = this.direction(Math.sin(angle), Math.cos(angle));
    const context = step.add(`IFCGEOMETRICREPRESENTATIONCONTEXT($,'Model',3,1.E-05,#${world},#${north})`);
    this.body = step.add(`IFCGEOMETRICREPRESENTATIONSUBCONTEXT('Body','Model',*,*,*,*,#${context},$,.MODEL_VIEW.,$)`);
    const project = this.rooted("IFCPROJECT", str(names.projectName), "$,$,$,$", `(#${context})`, `#${assignment}`);

    this.site = this.place("IFCSITE", null, 0, (at) => [str(names.siteName), `$,$,#${at}`, "$,$,.ELEMENT.,$,$,$,$,$"]);
    const building = this.place("IFCBUILDING", this.site, 0, (at) => [
      str(names.buildingName),
      `$,$,#${at}`,
      `$,$,.ELEMENT.,${groundLevel ? `${real(0)},${real(groundLevel)}` : "$,$"},$`,
    ]);
    this.aggregate(project, [this.site.id]);
    this.aggregate(this.site.id, [building.id]);
    this.storeys = storeys.map(({ name, elevation }) =>
      this.place("IFCBUILDINGSTOREY", building, elevation, (at) => [
        str(name),
        `$,$,#${at},$`,
        str(name),
        `.ELEMENT.,${real(elevation)}`,
      ]),
    );
    this.aggregate(
      building.id,
      this.storeys.map(({ id }) => id),
    );
    for (const [material, name] of Object.entries(MATERIALS)) {
      this.materials.set(material as IfcMaterial, step.add(`IFCMATERIAL(${str(name)},$,$)`));
    }
  }

  private place(type: string, parent: IfcPlace | null, elevation: number, args: (at: number) => string[]): IfcPlace {
    const placement = this.localPlacement(parent?.placement, [0, 0, elevation]);
    return { id: this.rooted(type, ...args(placement)), placement, elevation, elements: [], spaces: [] };
  }

  /** An entity with a GlobalId and the owner history before its other attributes. */
  rooted(type: string, ...args: string[]): number {
    return this.step.add(`${type}('${ifcGuid()}',#${this.owner},${args.join()})`);
  }

  /** Roof slabs and parapets carry the number of storeys: they lie on the top one. */
  storeyOf({ storey }: { storey: number }): IfcPlace {
    return this.storeys[Math.max(0, Math.min(this.storeys.length - 1, storey))];
  }

  get topStorey(): IfcPlace {
    return this.storeys[this.storeys.length - 1];
  }

  product(place: IfcPlace, { type, name, description, at = [0, 0, 0], along, shape, more, material }: Product): number {
    const placement = this.localPlacement(place.placement, at, along);
    const about = description === undefined ? "$" : str(description);
    const id = this.rooted(type, str(name), about, `$,#${placement},#${shape}`, more);
    if (material) this.make(id, material);
    return id;
  }

  make(element: number, material: IfcMaterial): void {
    const elements = this.madeOf.get(material);
    if (elements) elements.push(element);
    else this.madeOf.set(material, [element]);
  }

  aggregate(whole: number, parts: readonly number[]): void {
    this.rooted("IFCRELAGGREGATES", "$,$", `#${whole}`, this.step.list(parts));
  }

  contain({ id }: IfcPlace, elements: readonly number[]): void {
    this.rooted("IFCRELCONTAINEDINSPATIALSTRUCTURE", "$,$", this.step.list(elements), `#${id}`);
  }

  /** Values are written as IFC types: "IFCBOOLEAN(.T.)". */
  pset(name: string, values: Readonly<Record<string, string>>, elements: readonly number[]): void {
    const properties = Object.entries(values).map(([property, value]) =>
      this.step.add(`IFCPROPERTYSINGLEVALUE(${str(property)},$,${value},$)`),
    );
    const set = this.rooted("IFCPROPERTYSET", str(name), "$", this.step.list(properties));
    this.rooted("IFCRELDEFINESBYPROPERTIES", "$,$", this.step.list(elements), `#${set}`);
  }

  close(): void {
    for (const storey of this.storeys) {
      if (storey.elements.length > 0) this.contain(storey, storey.elements);
      if (storey.spaces.length > 0) this.aggregate(storey.id, storey.spaces);
    }
    for (const [material, elements] of this.madeOf) {
      this.rooted("IFCRELASSOCIATESMATERIAL", "$,$", this.step.list(elements), `#${this.materials.get(material)}`);
    }
  }
}
