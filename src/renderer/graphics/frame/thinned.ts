import { BufferAttribute, BufferGeometry } from "three";
import { perRecord } from "../../../shared/perRecord";

/**
 * The same surface with about a `share` of its triangles: corners that lie close to each other and look the same way
 * become one. From across a room nobody sees it.
 */
export function thinned(geometry: BufferGeometry, share: number): BufferGeometry {
  const { array } = geometry.attributes.position;
  const known = orders(array);
  const order = known.get(share) ?? fewerCorners(geometry, share);
  known.set(share, order);
  const thin = new BufferGeometry();
  for (const [name, attribute] of Object.entries(geometry.attributes)) thin.setAttribute(name, attribute);
  return thin.setIndex(new BufferAttribute(order, 1));
}

/** Models outlive their scenes. */
const orders = perRecord((_places: object) => new Map<number, Uint32Array>());

/** Cells along a side that have numbers of their own. */
const REACH = 2 ** 16;

function fewerCorners({ attributes, index }: BufferGeometry, share: number): Uint32Array {
  const { array: places, count } = attributes.position;
  const normals = attributes.normal?.array;
  const corners = index?.array ?? Uint32Array.from({ length: count }, (_, corner) => corner);
  // Two triangles cover a cell.
  const cell = Math.sqrt((2 * areaOf(places, corners)) / ((share * corners.length) / 3)) || 1;
  const cellOf = (place: number) => Math.round(place / cell) + REACH / 2;
  const first = new Map<number, number>();
  const cornerFor = new Uint32Array(count);
  for (let i = 0, at = 0; i < count; i++, at += 3) {
    const place = (cellOf(places[at]) * REACH + cellOf(places[at + 1])) * REACH + cellOf(places[at + 2]);
    const key = 6 * place + (normals ? sideOf(normals, at) : 0);
    const known = first.get(key);
    if (known === undefined) first.set(key, i);
    cornerFor[i] = known ?? i;
  }
  const order = new Uint32Array(corners.length);
  let length = 0;
  for (let i = 0; i < corners.length; i += 3) {
    const a = cornerFor[corners[i]];
    const b = cornerFor[corners[i + 1]];
    const c = cornerFor[corners[i + 2]];
    if (a === b || b === c || c === a) continue;
    order[length++] = a;
    order[length++] = b;
    order[length++] = c;
  }
  return order.slice(0, length);
}

/** The two faces of a thin board stay apart. */
function sideOf(normals: ArrayLike<number>, at: number): number {
  const x = Math.abs(normals[at]);
  const y = Math.abs(normals[at + 1]);
  const z = Math.abs(normals[at + 2]);
  const axis = x > y && x > z ? 0 : y > z ? 1 : 2;
  return 2 * axis + Number(normals[at + axis] > 0);
}

function areaOf(places: ArrayLike<number>, corners: ArrayLike<number>): number {
  let area = 0;
  for (let i = 0; i < corners.length; i += 3) {
    const a = 3 * corners[i];
    const b = 3 * corners[i + 1];
    const c = 3 * corners[i + 2];
    const ux = places[b] - places[a];
    const uy = places[b + 1] - places[a + 1];
    const uz = places[b + 2] - places[a + 2];
    const vx = places[c] - places[a];
    const vy = places[c + 1] - places[a + 1];
    const vz = places[c + 2] - places[a + 2];
    area += Math.hypot(uy * vz - uz * vy, uz * vx - ux * vz, ux * vy - uy * vx) / 2;
  }
  return area;
}
