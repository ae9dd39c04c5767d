import type { BimModel } from "../bim/model";
import { applySite, readSite } from "../site/applySite";
import { asDrawnOnSurvey, autoAnchor } from "../site/autoAnchor";
import { modelFootprint } from "../site/footprint";
import type { Placement, ProjectSite } from "../site/types";
import type { Project } from "./project";

interface Found extends Placement {
  /** For the user. */
  reason: string;
}

/** Where the building of a project belongs on a survey. */
export function surveyPlacement(survey: ProjectSite, { bim, floors }: Pick<Project, "bim" | "floors">): Found {
  const data = readSite(survey);
  const footprint = bim && modelFootprint(bim);
  const asDrawn = asDrawnOnSurvey(data, footprint, floors[0]?.offset ?? [0, 0]);
  if (asDrawn) return { ...asDrawn, reason: "στις συντεταγμένες του σχεδίου" };
  const reason = data.buildingOutline
    ? "από το περίγραμμα κτιρίου του τοπογραφικού"
    : data.boundary
      ? "στο κέντρο του οικοπέδου"
      : "στο κέντρο του σχεδίου";
  return { ...autoAnchor(data, footprint), reason };
}

/** The survey under the building, where its drawing allows it; else it stays where it is. */
export function placedSurvey(survey: ProjectSite, project: Pick<Project, "bim" | "floors">): ProjectSite {
  try {
    const { anchor, rotationDeg } = surveyPlacement(survey, project);
    return { ...survey, anchor, rotationDeg };
  } catch {
    return survey;
  }
}

/** A new model on its ground. A survey that was there before any building is laid under this one, its first. */
export function onSurvey(
  bim: BimModel,
  survey: ProjectSite | null,
  floors: Project["floors"],
): { bim: BimModel; site: ProjectSite | null } {
  const site = survey && isLaidByItself(survey, NO_BUILDING) ? placedSurvey(survey, { bim, floors }) : survey;
  return { bim: applySite(bim, site), site };
}

/** Of a survey that waits for its first building. */
export const NO_BUILDING = { bim: null, floors: [] };

/** Whether it lies where it was laid by itself: nobody has moved it since. */
export function isLaidByItself(survey: ProjectSite, project: Pick<Project, "bim" | "floors">): boolean {
  const { anchor, rotationDeg } = placedSurvey(survey, project);
  return rotationDeg === survey.rotationDeg && anchor[0] === survey.anchor[0] && anchor[1] === survey.anchor[1];
}
