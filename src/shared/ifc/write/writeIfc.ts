/*
 * Turns a building model into the text of an IFC4 file. `writeIfc` sets up one `IfcBuilding` and
 * passes it to the `add…` functions, which write into it one after the other. It is closed after
 * the last of them and before its text is taken, which then goes between the header and the end
 * lines.
 */
import type { BimModel } from "../../bim/model";
import type { ScheduleItem } from "../../bim/schedule";
import type { SurroundingsSheet } from "../../scene/surroundings";
import {
  addBeams,
  addCasework,
  addColumns,
  addImportedMeshes,
  addPitchedRoof,
  addRailings,
  addSlabs,
  addSpaces,
  addStairs,
} from "./elements";
import { IfcBuilding, type IfcNames } from "./ifcBuilding";
import { addSiteElements, addSurroundings, addTerrain } from "./siteElements";
import { str } from "./stepWriter";
import { addWalls } from "./walls";

export interface IfcOptions extends Partial<IfcNames> {
  projectName: string;
  /** The designer's doors and windows, by opening. */
  schedule?: ReadonlyMap<string, ScheduleItem>;
  surroundings?: SurroundingsSheet | null;
}

/** The building model as an IFC4 file. */
export function writeIfc(bim: BimModel, options: IfcOptions): string {
  const { schedule = new Map(), surroundings = null } = options;
  // Given options replace the defaults because they are spread last. To get a default, leave the
  // key out instead of passing `undefined`.
  const names: IfcNames = {
    author: "Tirva",
    organization: "Tirva",
    siteName: "Οικόπεδο",
    buildingName: "Κτίριο",
    northAngleDeg: 0,
    ...options,
  };
  // One moment serves both the header's time and the building's, there in whole seconds.
  const now = new Date();
  const ifc = new IfcBuilding(bim, names, Math.floor(now.getTime() / 1000));
  addWalls(ifc, bim, schedule);
  addSlabs(ifc, bim);
  addColumns(ifc, bim);
  addBeams(ifc, bim);
  addCasework(ifc, bim);
  addSiteElements(ifc, bim);
  addStairs(ifc, bim);
  addRailings(ifc, bim);
  addSpaces(ifc, bim);
  addPitchedRoof(ifc, bim.roof);
  addImportedMeshes(ifc, bim.imported);
  addTerrain(ifc, bim.site);
  addSurroundings(ifc, bim, names.northAngleDeg, surroundings);
  ifc.close();
  return `${headerOf(names, now)}${ifc.step.text()}\nENDSEC;\nEND-ISO-10303-21;\n`;
}

function headerOf({ projectName, author, organization }: IfcNames, now: Date): string {
  // Keeps 19 characters, which drops the milliseconds and the "Z"; the time is UTC.
  const time = now.toISOString().slice(0, "2026-01-01T00:00:00".length);
  const file = [str(`${projectName}.ifc`), `'${time}'`, `(${str(author)})`, `(${str(organization)})`];
  // The empty last item ends the header with a line break, so the first entity starts on its own
  // line.
  return [
    "ISO-10303-21;",
    "HEADER;",
    "FILE_DESCRIPTION(('ViewDefinition [CoordinationView]'),'2;1');",
    `FILE_NAME(${file.join()},'Tirva 0.1','Tirva 0.1','');`,
    "FILE_SCHEMA(('IFC4'));",
    "ENDSEC;",
    "DATA;",
    "",
  ].join("\n");
}
