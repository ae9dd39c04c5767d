import type { BimModel } from "../../../shared/bim/model";
import type { DxfModel } from "../../../shared/dxf/model";
import type { Project } from "../../../shared/project/project";
import type { SceneSetup } from "../../../shared/scene/setup";
import { applySite, readSite } from "../../../shared/site/applySite";
import { asDrawnOnSurvey, autoAnchor } from "../../../shared/site/autoAnchor";
import { modelFootprint } from "../../../shared/site/footprint";
import { readSurvey } from "../../../shared/site/readSurvey";
import type { Placement, ProjectSite } from "../../../shared/site/types";
import type { SiteActions } from "../state";
import type { StoreTools } from "../tools";

export function siteActions({ get, commit }: StoreTools): SiteActions {
  const attach = (found: Pick<ProjectSite, "name" | "dxf" | "dxfText" | "interpretation">) => {
    const { project } = get();
    const site = anchored({ ...found, anchor: [0, 0], rotationDeg: 0, groundLevel: null, flattenMargin: 1.5 }, project);
    const next = withSite(project, site);
    commit({ ...next, scene: next.scene && withGround(next.scene, next.bim) }, "bim");
  };
  const update = (change: (site: ProjectSite) => ProjectSite) => {
    const { project } = get();
    if (project.site) commit(withSite(project, change(project.site)), "scene");
  };

  return {
    loadSite: (text, name) => attach({ name, dxfText: text, ...readSurvey(text, name) }),
    loadSiteModel: (dxf: DxfModel, name, interpretation) => attach({ name, dxf, interpretation }),

    updateSite: (patch) => update((site) => ({ ...site, ...patch })),
    updateSiteInterpretation: (change) => update((site) => ({ ...site, interpretation: change(site.interpretation) })),

    autoAnchorSite() {
      const { project } = get();
      if (!project.site) return "Δεν υπάρχει τοπογραφικό.";
      const { anchor, rotationDeg, reason } = placementOf(project.site, project);
      update((current) => ({ ...current, anchor, rotationDeg }));
      return `Anchor ${anchor.map((value) => value.toFixed(2)).join(", ")} · στροφή ${rotationDeg}° (${reason})`;
    },

    removeSite: () => commit(withSite(get().project, null), "scene"),
  };
}

const withSite = (project: Project, site: ProjectSite | null): Project => ({
  ...project,
  site,
  bim: project.bim && applySite(project.bim, site),
});

/** A survey that can't be laid under the building stays at its own origin. */
function anchored(site: ProjectSite, project: Project): ProjectSite {
  try {
    const { anchor, rotationDeg } = placementOf(site, project);
    return { ...site, anchor, rotationDeg };
  } catch {
    return site;
  }
}

function placementOf(site: ProjectSite, { bim, floors }: Project): Placement & { reason: string } {
  const survey = readSite(site);
  const footprint = bim && modelFootprint(bim);
  const asDrawn = asDrawnOnSurvey(survey, footprint, floors[0]?.offset ?? [0, 0]);
  if (asDrawn) return { ...asDrawn, reason: "στις συντεταγμένες του σχεδίου" };
  const reason = survey.buildingOutline
    ? "από το περίγραμμα κτιρίου του τοπογραφικού"
    : survey.boundary
      ? "στο κέντρο του οικοπέδου"
      : "στο κέντρο του σχεδίου";
  return { ...autoAnchor(survey, footprint), reason };
}

const withGround = (scene: SceneSetup, bim: BimModel | null): SceneSetup =>
  bim?.site?.terrain && !scene.context.ground ? { ...scene, context: { ...scene.context, ground: true } } : scene;
