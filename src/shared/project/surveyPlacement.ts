import type { BimModel } from "../bim/model";
import { bboxCenter, isInBox } from "../geometry/box";
import { halfTurn } from "../geometry/compass";
import { mul, type Point, rotate, sub } from "../geometry/vector";
import { applySite, readSite } from "../site/applySite";
import { autoAnchor, isDrawnOnSurvey, isOutlineOf } from "../site/autoAnchor";
import { modelFootprint } from "../site/footprint";
import { buildingToSite } from "../site/placement";
import type { Placement, ProjectSite, SiteLayer } from "../site/types";
import { fileOriginOf } from "./importedPlace";
import { transformOf } from "./motion";
import type { Floor, Project } from "./project";

interface Found extends Placement {
  /** For the user. */
  reason: string;
}

/** Where the building of a project belongs on a survey. */
export function surveyPlacement(survey: ProjectSite, { bim, floors }: Pick<Project, "bim" | "floors">): Found {
  const footprint = bim && modelFootprint(bim);
  const { buildingOutline: drawn, ...site } = readSite(survey);
  const data = { ...site, buildingOutline: drawn && footprint && !isOutlineOf(footprint, drawn) ? null : drawn };
  const [x, y] = (bim && fileOriginOf(bim)) ?? [0, 0];
  const plan: Placement = floors[0] ? drawnPlacement(floors[0]) : { anchor: [x, y], rotationDeg: 0 };
  const isMoved = plan.anchor.some((metres) => metres !== 0);
  if (isMoved && isDrawnOnSurvey(data, footprint, plan)) {
    return { ...plan, reason: "στις συντεταγμένες του σχεδίου" };
  }
  const reason = data.buildingOutline
    ? "από το περίγραμμα κτιρίου του τοπογραφικού"
    : data.boundary
      ? "στο κέντρο του οικοπέδου"
      : "στο κέντρο του σχεδίου";
  return { ...autoAnchor(data, footprint), reason };
}

/** Where a survey in the coordinates of this plan lies: it is moved and turned as the plan was. */
function drawnPlacement(floor: Floor): Placement {
  const { center, scale, offset, rotationDeg } = transformOf(floor);
  if (offset.every((metres) => metres === 0)) return { anchor: [0, 0], rotationDeg: 0 };
  const back = (p: Readonly<Point>) => rotate(p, (-rotationDeg * Math.PI) / 180);
  const middle = mul(center, scale);
  return { anchor: sub(sub(middle, back(middle)), back(offset)), rotationDeg: halfTurn(rotationDeg) };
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

type ReadSurvey = Pick<ProjectSite, "name" | "dxf" | "dxfText" | "interpretation">;

/** A survey as it comes to a project. A newer one of the same ground takes over what the user has said of the last. */
export function attachedSurvey(read: ReadSurvey, project: Pick<Project, "bim" | "floors" | "site">): ProjectSite {
  const { site: last } = project;
  const own = new Map(last?.interpretation.layers.map((layer) => [layer.name, layer]));
  const isOwn = ({ name }: SiteLayer) => own.get(name)?.confidence === 1;
  const layers = read.interpretation.layers.map((layer) => (isOwn(layer) ? (own.get(layer.name) ?? layer) : layer));
  const survey: ProjectSite = {
    ...read,
    interpretation: { ...read.interpretation, layers },
    ...{ anchor: [0, 0], rotationDeg: 0, groundLevel: null, flattenMargin: 1.5 },
  };
  if (!last || !showsPlace(survey, last, project.bim)) return placedSurvey(survey, project);
  const { name: _, dxf: __, dxfText: ___, interpretation: ____, ...place } = last;
  const placed = { ...survey, ...place };
  return isLaidByItself(last, project) ? placedSurvey(placed, project) : placed;
}

/** Whether the building of the last survey stands on this one, too. */
function showsPlace(survey: ProjectSite, last: ProjectSite, bim: BimModel | null): boolean {
  try {
    const { bbox } = readSite(survey);
    return bbox !== null && isInBox(buildingToSite(bim ? bboxCenter(bim.bbox) : [0, 0], last), bbox);
  } catch {
    return false;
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
