import { drawingName } from "../text/drawingName";
import type { Project } from "./project";
import { UNNAMED } from "./projectRecord";

type Named = Pick<Project, "name" | "nameOfFiles">;

/** What a project is called with other files: a name that the user has given stays, one of the last files goes with them. */
export function named({ name, nameOfFiles, floors }: Named & Pick<Project, "floors">, next: string): Named {
  const isOfFiles = name === nameOfFiles || floors.some(({ dxf }) => drawingName(dxf.fileName) === name);
  return name === UNNAMED || isOfFiles ? { name: next, nameOfFiles: next } : { name };
}
