import type { BimModel } from "../../../shared/bim/model";
import type { DxfModel } from "../../../shared/dxf/model";
import { parseDxf } from "../../../shared/dxf/parse";
import type { Project, ProjectSite } from "../../../shared/project/project";
import type { SceneSetup } from "../../../shared/scene/setup";
import { services } from "../services";
import type { SiteActions } from "../state";
import type { StoreTools } from "../tools";

export function siteActions({ get, commit }: StoreTools): SiteActions {
  const attach = (found: Pick<ProjectSite, "name" | "dxf" | "dxfText" | "interpretation">) => {
    const { project } = get();
    const site = anchored(
      { ...found, anchor: [0, 0], rotationDeg: 0, groundLevel: null, flattenMargin: 1.5 },
      project.bim,
    );
    const next = withSite(project, site);
    commit({ ...next, scene: next.scene && withGround(next.scene, next.bim) }, "bim");
  };
  const update = (change: (site: ProjectSite) => ProjectSite) => {
    const { project } = get();
    if (project.site) commit(withSite(project, change(project.site)), "scene");
  };

  return {
    loadSite(text, fileName) {
      const dxf = parseDxf(text, fileName);
      attach({ name: fileName, dxf, dxfText: text, interpretation: services.heuristicSiteInterpretation(dxf) });
    },
    loadSiteModel: (dxf: DxfModel, name, interpretation) => attach({ name, dxf, interpretation }),

    updateSite: (patch) => update((site) => ({ ...site, ...patch })),
    updateSiteInterpretation: (change) => update((site) => ({ ...site, interpretation: change(site.interpretation) })),

    autoAnchorSite() {
      const { site, bim } = get().project;
      if (!site) return "Δεν υπάρχει τοπογραφικό.";
      const survey = services.extractSite(site);
      const { anchor, rotationDeg } = services.autoAnchor(survey, bim && services.modelFootprint(bim));
      update((current) => ({ ...current, anchor, rotationDeg }));
      const reason = survey.buildingOutline
        ? "από το περίγραμμα κτιρίου του τοπογραφικού"
        : survey.boundary
          ? "στο κέντρο του οικοπέδου"
          : "στο κέντρο του σχεδίου";
      return `Anchor ${anchor.map((value) => value.toFixed(2)).join(", ")} · στροφή ${rotationDeg}° (${reason})`;
    },

    removeSite: () => commit(withSite(get().project, null), "scene"),
  };
}

const withSite = (project: Project, site: ProjectSite | null): Project => ({
  ...project,
  site,
  bim: project.bim && services.applySite(project.bim, site),
});

/** A survey that can't be laid under the building stays at its own origin. */
function anchored(site: ProjectSite, bim: BimModel | null): ProjectSite {
  try {
    const { anchor, rotationDeg } = services.autoAnchor(
      services.extractSite(site),
      bim && services.modelFootprint(bim),
    );
    return { ...site, anchor, rotationDeg };
  } catch {
    return site;
  }
}

const withGround = (scene: SceneSetup, bim: BimModel | null): SceneSetup =>
  bim?.site?.terrain && !scene.context.ground ? { ...scene, context: { ...scene.context, ground: true } } : scene;
