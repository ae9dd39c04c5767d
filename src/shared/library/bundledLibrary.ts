import { thumbOf } from "./catalogueSites";
import { categoryDefaultSize, categoryOf, type LibraryCategory } from "./categories";
import type { LibraryMaterial, LibrarySource, MapRole } from "./libraryMaterial";

const idsIn = (text: string): string[] => text.split(/[\s,]+/).filter(Boolean);

/** "Concrete047A" → "Concrete 047A". */
export const ambientcgName = (id: string): string => id.replace(/([a-z])(\d)/, "$1 $2");
export const polyhavenName = (id: string): string => id.replaceAll("_", " ");

/** Entries of a catalogue that is known only by ids, the most popular first. */
const entries = (
  source: LibrarySource,
  ids: string,
  categoryHint: LibraryCategory | undefined,
  told: { nameOf(id: string): string; firstRank: number; maps: MapRole[] },
): LibraryMaterial[] =>
  idsIn(ids).map((id, at) => {
    const category = categoryHint ?? categoryOf(id);
    const edge = categoryDefaultSize(category);
    return {
      key: `${source}:${id}`,
      source,
      id,
      name: told.nameOf(id),
      category,
      tags: [],
      thumb: thumbOf(source, id),
      size: [edge, edge],
      maps: told.maps,
      rank: told.firstRank - at,
    };
  });

const SCANNED: MapRole[] = ["color", "normal", "roughness", "displacement"];

export const acg = (ids: string, categoryHint?: LibraryCategory): LibraryMaterial[] =>
  entries("ambientcg", ids, categoryHint, { nameOf: ambientcgName, firstRank: 10000, maps: SCANNED });

const ph = (ids: string): LibraryMaterial[] =>
  entries("polyhaven", ids, undefined, { nameOf: polyhavenName, firstRank: 9000, maps: [...SCANNED, "ao"] });

/** "Plaster", "001 002" → "Plaster001 Plaster002". */
const family = (name: string, numbers: string): string =>
  idsIn(numbers)
    .map((number) => name + number)
    .join(" ");

/** What there is to choose from where neither catalogue was ever reached. */
export const BUNDLED_LIBRARY: readonly LibraryMaterial[] = [
  acg(family("Plaster", "001 002 003 004 005 006 007"), "plaster"),
  acg(family("PaintedPlaster", "017 016 015 004 006 007 008 009 010 011 012 014"), "paint"),
  acg(family("Concrete", "034 047A 048 046 016 042A 033 012 002 019 036 040"), "concrete"),
  acg(family("Bricks", "075A 097 104 102 101 085 066 059 094 092 054 023"), "bricks"),
  acg(family("Rock", "058 051 064 035 030 023 028 045 060 061 063 050 022"), "stone"),
  acg(family("Travertine", "009 001 007 013 011 014 003 005 006 012 002 004"), "stone"),
  acg(family("Marble", "012 016 021 025 026 022 024 006 014 023 009 008 001"), "marble"),
  acg(family("Tiles", "074 141 139 107 093 040 078 142 054 133A 132A 101 131 138 036 052"), "tiles"),
  acg(family("Terrazzo", "018 001 009 013 005 004 010 002 003"), "terrazzo"),
  acg(family("Wood", "051 049 066 067 058 092 094 095 048 060 061 062 027"), "wood"),
  acg(family("WoodFloor", "051 064 043 070 040 050 052 041 044 046 054 060"), "wood-floor"),
  acg(family("WoodSiding", "001 002 003 004 005 006 008 009 010 011 012 013"), "wood-siding"),
  acg(family("Metal", "032 009 012 049A 038 055A 046B 048A 061B 063 027 029 036"), "metal"),
  acg(family("RoofingTiles", "013A 014A 012A 006 011A 015A 009 002 007 003"), "roofing"),
  acg(family("PavingStones", "070 131 128 138 150 136 142 126A 092 115 111 127"), "paving"),
  acg(family("Ground", "037 054 048 068 103 067 024 031 036 038 023 106"), "ground"),
  acg(family("Grass", "001 002 003 004 005 006 007 008"), "grass"),
  acg(`${family("Gravel", "022 023 043 040")} ${family("Ground", "079S 110 085 053")} Rocks011`, "gravel"),
  acg(
    `${family("Asphalt", "031 025C 033")} ${family("Road", "012A 007 013A 014A 015A 008A 011A 009C 001")}`,
    "asphalt",
  ),
  acg(family("Fabric", "061 030 062 036 048 034 045 026 019 022 049 070 086"), "fabric"),
  acg(family("Facade", "001 005 006 009 018A 019A 020A 012 008 010 013"), "facade"),
  ph(`plastered_wall rough_plasterbrick_05 brick_wall_001 concrete_floor_worn_001 cobblestone_floor_001
    patterned_concrete_pavers_02 wood_floor_deck herringbone_parquet oak_veneer_01 plywood rock_wall_08
    stone_tiles_02 marble_01 roof_tiles_14 aerial_grass_rock forest_leaves_03 coast_sand_rocks_02`),
].flat();
