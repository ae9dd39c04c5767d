import { add, type Point, rotate, sub } from "../geometry/vector";
import type { Placement } from "./types";

const radians = (degrees: number) => (degrees * Math.PI) / 180;

export const siteToBuilding = (p: Readonly<Point>, { anchor, rotationDeg }: Placement): Point =>
  rotate(sub(p, anchor), radians(rotationDeg));

export const buildingToSite = (p: Readonly<Point>, { anchor, rotationDeg }: Placement): Point =>
  add(rotate(p, -radians(rotationDeg)), anchor);
