import type { ImportedMesh } from "../bim/model";
import { wordsOf } from "../text/words";

type Named = Pick<ImportedMesh, "name" | "ifcType">;

/** The land round a building, which has neither rooms nor storeys. */
export const isSite = ({ ifcType }: Pick<ImportedMesh, "ifcType">): boolean =>
  ifcType === "site" || ifcType === "IFCSITE" || ifcType === "IFCGEOGRAPHICELEMENT";

/** On the roof, which is no storey; this application's own OBJ and GLB files name them so. */
export const isParapet = ({ name }: Pick<ImportedMesh, "name">): boolean => /^(IfcWall_Parapet|wall:p[pw])/i.test(name);

const FURNISHINGS =
  /^IFC(FURNI|SYSTEMFURNI|FLOW|SANITARY|LIGHTFIXTURE|DISTRIBUTION|ENERGY|PIPE|DUCT|CABLE|TRANSPORT|RAILING|STAIR|RAMP)/;

/** What building files tell to be no wall: cupboards would part rooms. */
export const isFurnishing = ({ ifcType }: Pick<ImportedMesh, "ifcType">): boolean => FURNISHINGS.test(ifcType);

const DOOR_LEAF = /\b(doors?|port[ae]s?)\b|(?<!παρα)θυρ|πορτ(?!οκ)/;

export const isDoorLeaf = ({ name, ifcType }: Named): boolean =>
  ifcType.startsWith("IFCDOOR") || DOOR_LEAF.test(wordsOf(name));

/** Clear enough to be glass. */
export const isPane = ({ materialSlot, opacity = 1 }: Pick<ImportedMesh, "materialSlot" | "opacity">): boolean =>
  materialSlot === "glass" || opacity < 0.6;

export interface RoomHint {
  room: string;
  /** The lowest one names the room. */
  priority: number;
}

const ROOMS: readonly (readonly [room: string, named: RegExp])[] = [
  ["ΚΟΥΖΙΝΑ", /kitchen|κουζ|ko[uy]z|cucina|cocina|küche|kueche/i],
  ["ΜΠΑΝΙΟ", /bath|\bwc\b|toilet|μπαν|mpani|banio|λουτρ|loutr|τουαλ|toual|shower|ντουζ|ntouz/i],
  ["ΥΠΝΟΔΩΜΑΤΙΟ", /\bbed|κρεβ|krev|υπνο|ypno|ipno|dormit|schlaf|master/i],
  ["ΣΑΛΟΝΙ", /sofa|couch|living|salon|σαλ[οό]ν|καθιστ|kathist|lounge|wohn/i],
  ["ΤΡΑΠΕΖΑΡΙΑ", /dining|τραπεζ|trapez|εστιατ/i],
  ["ΓΡΑΦΕΙΟ", /office|desk|γραφ|graf|study|buero|büro/i],
  ["ΧΩΛ", /hall|entr|είσοδ|εισοδ|eisod|foyer|διάδρ|διαδρ|diadr|corridor|_chol/i],
  ["ΚΛΙΜΑΚΟΣΤΑΣΙΟ", /stair|σκ[άα]λ|skal|κλ[ίι]μακ|klimak/i],
  ["ΠΕΡΓΚΟΛΑ", /pergol|π[εέ]ργκολ|pergkol/i],
  ["ΒΕΡΑΝΤΑ", /terrace|tarats|ταρ[αά]τσ|veranda|verant|βερ[αά]ντ|balcon|εξ[ωώ]στ|exost|patio/i],
];

const HINTS = ROOMS.map(([room, named], priority) => ({ room, priority, named }));

/** The floors of this application's own GLB files have the names of their rooms. */
const OWN_FLOOR = /^floor-\S+ (.+)$/;

/** The room that a thing of this name stands in. */
export function roomHint(name: string): RoomHint | undefined {
  const room = OWN_FLOOR.exec(name)?.[1];
  return room ? { room, priority: -1 } : HINTS.find(({ named }) => named.test(name));
}
