import { angDiff, COMPASS_EN, COMPASS8, type Compass } from "../scene/compass";
import { type ViewGeometry, wallsLookingOut } from "../scene/viewGeometry";

/** A photograph of the plot or of what lies around it. */
export interface SitePhoto {
  id: string;
  dataUrl: string;
  direction: Compass | "aerial";
  /** Taken on the plot looking towards `direction`, or from there looking at the plot. */
  kind: "outward" | "towards-plot";
  label: string;
}

export interface ChosenPhoto {
  photo: SitePhoto;
  /** English, for the image prompt. */
  reason: string;
}

type View = Pick<ViewGeometry, "cameraType" | "bearing" | "walls" | "facades">;

export const compassBearing = (dir: Compass): number => 45 * COMPASS8.indexOf(dir);

/** The photographs that show what a view shows, the best ones first. */
export const photosForView = (photos: readonly SitePhoto[], view: View, max = 3): ChosenPhoto[] =>
  photos
    .flatMap((photo) => {
      const use = usesOf(photo, view);
      return use ? [{ photo, ...use }] : [];
    })
    .sort((a, b) => b.score - a.score)
    .slice(0, max)
    .map(({ photo, reason }) => ({ photo, reason }));

function usesOf({ direction, kind }: SitePhoto, view: View): { score: number; reason: string } | null {
  if (direction === "aerial")
    return {
      score: 0.4,
      reason: "aerial/drone photo of the plot and its surroundings — the real context of the building",
    };
  const bearing = compassBearing(direction);
  const name = COMPASS_EN[direction];
  const isNear = (other: Compass) => angDiff(compassBearing(other), bearing) <= 45;

  if (kind === "towards-plot") {
    const facade = view.cameraType === "interior" ? undefined : view.facades.find((seen) => isNear(seen.facade));
    return facade
      ? {
          score: 0.5 + facade.weight / 2,
          reason: `photo of the plot taken from the ${name} — the real street/ground/neighbours in front of the ${COMPASS_EN[facade.facade]} facade seen here`,
        }
      : null;
  }
  if (view.cameraType === "interior") {
    const wall = wallsLookingOut(view).find(({ orientation }) => isNear(orientation));
    return wall
      ? {
          score: 1 - angDiff(compassBearing(wall.orientation), bearing) / 90,
          reason: `the REAL view out of the ${COMPASS_EN[wall.orientation]} opening(s) of this room — what must be seen through the ${wall.openings.join("/")} (taken from the plot looking ${name})`,
        }
      : null;
  }
  const aside = angDiff(view.bearing, bearing);
  return aside <= 70
    ? {
        score: 1 - aside / 90,
        reason: `the REAL background in this view direction (photo taken from the plot looking ${name}) — beyond the building you see this`,
      }
    : null;
}
