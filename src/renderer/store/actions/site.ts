import type { BimModel } from "../../../shared/bim/model";
import type { DxfModel } from "../../../shared/dxf/model";
import type { Project } from "../../../shared/project/project";
import { attachedSurvey, surveyPlacement } from "../../../shared/project/surveyPlacement";
import { onNewGround } from "../../../shared/scene/refreshCameras";
import type { SceneSetup } from "../../../shared/scene/setup";
import { applySite } from "../../../shared/site/applySite";
import { readSurvey } from "../../../shared/site/readSurvey";
import type { ProjectSite } from "../../../shared/site/types";
import type { SiteActions } from "../state";
import type { StoreTools } from "../tools";

export function siteActions({ get, commit }: StoreTools): SiteActions {
  const attach = (found: Pick<ProjectSite, "name" | "dxf" | "dxfText" | "interpretation">) => {
    const { project } = get();
    const next = withSite(project, attachedSurvey(found, project));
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
      const { anchor, rotationDeg, reason } = surveyPlacement(project.site, project);
      update((current) => ({ ...current, anchor, rotationDeg }));
      return `Anchor ${anchor.map((value) => value.toFixed(2)).join(", ")} · στροφή ${rotationDeg}° (${reason})`;
    },

    removeSite: () => commit(withSite(get().project, null), "scene"),
  };
}

function withSite(project: Project, site: ProjectSite | null): Project {
  const { bim: last, scene } = project;
  if (!last) return { ...project, site };
  const bim = applySite(last, site);
  return { ...project, site, bim, scene: scene && onNewGround(scene, last, bim) };
}

const withGround = (scene: SceneSetup, bim: BimModel | null): SceneSetup =>
  bim?.site?.terrain && !scene.context.ground ? { ...scene, context: { ...scene.context, ground: true } } : scene;
