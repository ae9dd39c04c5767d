import { type ProductPart, representations } from "../geometry/products";
import type { StepEntity, StepModel } from "../step/stepModel";
import { isRef } from "../step/stepValues";

export interface FileColour {
  /** A # and six hexadecimal digits in small letters. */
  rgb: string;
  /** 1 is opaque. */
  alpha: number;
}

/** Items within items; deeper ones contain themselves. */
const DEEPEST_ITEM = 6;
const DEEPEST_MATERIAL = 4;

/** The colours that a file gives its products, by their shapes or else by their materials. */
export class StyleIndex {
  /** The styled items of each item. Files have thousands, of which few are ever looked at. */
  private readonly styled = new Map<number, number[]>();
  private readonly ofItem = new Map<number, FileColour | undefined>();
  private readonly ofMaterial = new Map<number, FileColour>();
  private readonly materialOf = new Map<number, StepEntity>();

  constructor(private readonly m: StepModel) {
    for (const id of m.byType.get("IFCSTYLEDITEM") ?? []) {
      const [item] = m.valuesOf(id);
      if (isRef(item)) this.styled.set(item.ref, [id, ...(this.styled.get(item.ref) ?? [])]);
    }
    for (const definition of m.ofType("IFCMATERIALDEFINITIONREPRESENTATION")) {
      const material = m.argRef(definition, 3);
      const items = m.argRefs(definition, 2).flatMap((representation) => m.argRefs(representation, 3));
      for (const styled of material ? items : []) {
        const colour = styled.type === "IFCSTYLEDITEM" && this.colourOfStyledItem(styled);
        if (colour) this.ofMaterial.set(material!.id, colour);
      }
    }
    for (const relation of m.ofType("IFCRELASSOCIATESMATERIAL")) {
      const material = this.resolveMaterial(m.argRef(relation, 5));
      if (material) for (const product of m.argRefs(relation, 4)) this.materialOf.set(product.id, material);
    }
  }

  colourOfProduct(product: StepEntity): FileColour | null {
    for (const shape of representations(this.m, product)) {
      for (const item of this.m.argRefs(shape, 3)) {
        const colour = this.colourOfItem(item, 0);
        if (colour) return colour;
      }
    }
    const material = this.materialOf.get(product.id);
    return (material && this.ofMaterial.get(material.id)) ?? null;
  }

  /** Of a piece within items that may have a colour for all of it. */
  colourOfPart({ items }: ProductPart): FileColour | null {
    const whole = items.map(({ id }) => this.ownColour(id)).find((colour) => colour !== undefined);
    return whole ?? this.colourOfItem(items[items.length - 1], 0);
  }

  private colourOfItem(item: StepEntity, depth: number): FileColour | null {
    const { m } = this;
    if (depth > DEEPEST_ITEM) return null;
    const own = this.ownColour(item.id);
    if (own) return own;
    let parts: StepEntity[] = [];
    if (item.type === "IFCMAPPEDITEM") parts = m.argRefs(m.argRef(m.argRef(item, 0), 1), 3);
    else if (item.type === "IFCBOOLEANCLIPPINGRESULT" || item.type === "IFCBOOLEANRESULT")
      parts = [m.argRef(item, 1)].filter((first) => first !== undefined);
    for (const part of parts) {
      const colour = this.colourOfItem(part, depth + 1);
      if (colour) return colour;
    }
    return null;
  }

  /** By the last styled item that has a colour. */
  private ownColour(item: number): FileColour | undefined {
    if (!this.ofItem.has(item)) {
      const colours = (this.styled.get(item) ?? []).map((id) => this.colourOfStyledItem(this.m.get(id)!));
      this.ofItem.set(item, colours.find((colour) => colour !== null) ?? undefined);
    }
    return this.ofItem.get(item);
  }

  /** The one material that stands for layers, lists and profiles. */
  resolveMaterial(e: StepEntity | undefined, depth = 0): StepEntity | undefined {
    const { m } = this;
    if (!e || depth > DEEPEST_MATERIAL) return undefined;
    const follow = (next: StepEntity | undefined) => this.resolveMaterial(next, depth + 1);
    switch (e.type) {
      case "IFCMATERIAL":
        return e;
      case "IFCMATERIALLAYERSETUSAGE":
      case "IFCMATERIALPROFILESETUSAGE":
      case "IFCMATERIALLAYER":
        return follow(m.argRef(e, 0));
      case "IFCMATERIALLAYERSET": {
        const layers = m.argRefs(e, 0);
        const thickest = Math.max(...layers.map((layer) => m.argNum(layer, 1)));
        return follow(
          m.argRef(
            layers.find((layer) => m.argNum(layer, 1) === thickest),
            0,
          ),
        );
      }
      case "IFCMATERIALLIST":
        return follow(m.argRefs(e, 0)[0]);
      case "IFCMATERIALPROFILESET":
      case "IFCMATERIALCONSTITUENTSET":
        return follow(m.argRef(m.argRefs(e, 2)[0], 2));
      default:
        return undefined;
    }
  }

  colourOfStyledItem(styled: StepEntity): FileColour | null {
    const { m } = this;
    const queue = m.argRefs(styled, 1);
    for (const style of queue) {
      // A loop over a list sees what is added to it.
      if (style.type === "IFCPRESENTATIONSTYLEASSIGNMENT" && queue.length < 1000) queue.push(...m.argRefs(style, 0));
      const colour = style.type === "IFCSURFACESTYLE" && this.colourOfSurface(style);
      if (colour) return colour;
    }
    return null;
  }

  private colourOfSurface(style: StepEntity): FileColour | null {
    const { m } = this;
    const shading = m.argRefs(style, 2).find((each) => SHADINGS.includes(each.type) && m.argRef(each, 0));
    const colour = m.argRef(shading, 0);
    if (!colour) return null;
    const rgb = [1, 2, 3].map((i) => Math.round(clamped(m.argNum(colour, i)) * 255));
    return {
      rgb: `#${rgb.map((value) => value.toString(16).padStart(2, "0")).join("")}`,
      alpha: 1 - clamped(m.argNum(shading, 1)),
    };
  }
}

const SHADINGS = ["IFCSURFACESTYLERENDERING", "IFCSURFACESTYLESHADING"];

const clamped = (value: number) => Math.min(1, Math.max(0, value));
