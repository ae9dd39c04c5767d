import type { BimModel } from "../../shared/bim/model";
import type { DxfModel } from "../../shared/dxf/model";
import type { Point } from "../../shared/geometry/vector";
import { heuristicInterpretation } from "../../shared/interpretation/heuristic";
import type { ProjectSite, SiteInterpretation, StoredFit } from "../../shared/project/project";
import type { SceneSetup } from "../../shared/scene/setup";

/** What the actions ask of subsystems that stand above the store. Each of them puts its own work in with `provide`. */
export interface StoreServices {
  /** The model with the survey around it, or with none. */
  applySite(bim: BimModel, site: ProjectSite | null): BimModel;
  heuristicSiteInterpretation(dxf: DxfModel): SiteInterpretation;
  extractSite(site: ProjectSite): SurveyOutlines;
  /** Lays the survey under the building; throws when it can't tell how. */
  autoAnchor(survey: SurveyOutlines, footprint: Point[] | null): Pick<ProjectSite, "anchor" | "rotationDeg">;
  modelFootprint(bim: BimModel): Point[] | null;
  /** The same model when there is nothing to apply. */
  applyFit(bim: BimModel, fit: StoredFit | undefined): BimModel;
  /** `shiftZ`: how many metres the geometry was lowered. */
  rederiveImportedModel(bim: BimModel, storeyHeight: number): { bim: BimModel; shiftZ: number; notes: string[] };
  /** The id of the texture set on this machine that serves a library key. */
  textureSetFor(key: string): string | undefined;
  /** Names the installed texture set of every slot and room floor with a library key; `missing` are keys without one. */
  resolveLibraryRefs(setup: SceneSetup): { setup: SceneSetup; missing: string[] };
  /** Never rejects. */
  installMissingLibrary(keys: string[]): Promise<void>;
  /** The setup with its sun at the brightest spot of its sky image; unchanged when that can't be found. */
  syncSunWithHdri(setup: SceneSetup): Promise<SceneSetup>;
}

/** The parts of a survey that tell how it can be laid under a building. */
export interface SurveyOutlines {
  buildingOutline: Point[] | null;
  boundary: Point[] | null;
}

export const services: StoreServices = {
  applySite: (bim) => ({ ...bim, site: null }),
  heuristicSiteInterpretation: (dxf) => ({
    layers: dxf.layers.map(({ name }) => ({ name, role: "ignore" })),
    units: heuristicInterpretation(dxf).units,
  }),
  extractSite: () => {
    throw new Error("Η ανάγνωση του τοπογραφικού δεν είναι ακόμη διαθέσιμη.");
  },
  autoAnchor: () => {
    throw new Error("Η αυτόματη τοποθέτηση του τοπογραφικού δεν είναι ακόμη διαθέσιμη.");
  },
  modelFootprint: () => null,
  applyFit: (bim) => bim,
  rederiveImportedModel: (bim) => ({
    bim,
    shiftZ: 0,
    notes: [
      bim.imported?.length
        ? "η ανάγνωση ορόφων από εισαγόμενη γεωμετρία δεν είναι ακόμη διαθέσιμη"
        : "το μοντέλο δεν έχει εισαγόμενη γεωμετρία",
    ],
  }),
  textureSetFor: () => undefined,
  resolveLibraryRefs: (setup) => ({ setup, missing: [] }),
  installMissingLibrary: async () => {},
  syncSunWithHdri: async (setup) => setup,
};

export const provide = (own: Partial<StoreServices>): void => {
  Object.assign(services, own);
};
