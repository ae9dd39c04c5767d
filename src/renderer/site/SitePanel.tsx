/*
 * Shows the project's survey, or an invitation to open one while there is none. The stored site is
 * read into survey data, which feeds the preview, the figures and the warnings. The preview
 * carries the building's outline into the survey's coordinates, so that both can be drawn on one
 * canvas that pans and zooms.
 */
import { useCallback, useMemo } from "react";
import { readSite } from "../../shared/site/applySite";
import { modelFootprint } from "../../shared/site/footprint";
import { buildingToSite } from "../../shared/site/placement";
import type { ProjectSite, SiteData } from "../../shared/site/types";
import { Button } from "../components/Button";
import { Card } from "../components/Card";
import { usePanZoom } from "../plan2d/usePanZoom";
import type { PlanView } from "../plan2d/view";
import { store, useIsBusy, useStore } from "../store/store";
import { openSurvey } from "./openSurvey";
import styles from "./SitePanel.module.css";
import { SurveyLayers } from "./SurveyLayers";
import { SurveyPlacement } from "./SurveyPlacement";
import { earthworksFigure, surveyFigures } from "./surveyFigures";
import { drawSurvey, previewBounds } from "./surveyPreview";

/** The surveyor's drawing: what was read of it, and how the building stands on it. */
export function SitePanel() {
  const site = useStore(({ project }) => project.site);
  const isBusy = useIsBusy();
  // A component of its own lets the hooks and the reading of the survey run only when there is a
  // site.
  if (site) return <Survey site={site} />;
  return (
    <Card title="Τοπογραφικό (προαιρετικό)" className={styles.panel}>
      <p className={styles.intro}>
        DXF τοπογραφικού με ισοϋψείς (Z ή ετικέτες), υψόμετρα, όρια οικοπέδου, δρόμους, δέντρα. Δίνει ανάγλυφο εδάφους,
        μαντρότοιχο, κάλυψη/ΣΔ, σωστή υψομετρική ένταξη και σκιές στο έδαφος. Συνδυάζεται με μοντέλο IFC / OBJ / GLB.
      </p>
      <div>
        <Button disabled={isBusy} onClick={openSurvey}>
          ⛰ Άνοιγμα τοπογραφικού DXF…
        </Button>
      </div>
    </Card>
  );
}

function Survey({ site }: { site: ProjectSite }) {
  const bim = useStore(({ project }) => project.bim);
  const isBusy = useIsBusy();
  // Preview's memos depend on this object, so they hold only as long as readSite returns the same
  // one for the same site.
  const data = readSite(site);
  // Both are undefined without a model, or with one that carries no site. The earthworks paragraph
  // needs the two together, because it quotes the grid size of the terrain beside the figures.
  const { terrain, earthworks } = bim?.site ?? {};
  return (
    <Card
      className={styles.panel}
      title={`⛰ Τοπογραφικό: ${site.name}`}
      aside={
        <div className={styles.actions}>
          <Button small disabled={isBusy} onClick={openSurvey}>
            Αντικατάσταση…
          </Button>
          <Button small tone="danger" onClick={() => store().removeSite()}>
            ✕ Αφαίρεση
          </Button>
        </div>
      }
    >
      <div className={styles.halves}>
        <div>
          <Preview site={site} data={data} />
          <p className={styles.figures}>
            {surveyFigures(data, bim).map((figure, i) => (
              <span key={figure}>
                {i > 0 && " · "}
                <span>{figure}</span>
              </span>
            ))}
          </p>
          {terrain && earthworks && (
            <p className={styles.earthworks}>
              <strong>Χωματουργικά πλατφόρμας</strong> {earthworksFigure(earthworks)}{" "}
              <small>
                — εκτίμηση από το ψηφιακό ανάγλυφο (κάναβος {terrain.cellSize} m), χωρίς πρανή εκσκαφής/θεμελίωση.
              </small>
            </p>
          )}
          {data.warnings.map((warning) => (
            <p key={warning} className={styles.warning}>
              ⚠ {warning}
            </p>
          ))}
          <SurveyPlacement site={site} />
        </div>
        <SurveyLayers site={site} />
      </div>
    </Card>
  );
}

function Preview({ site, data }: { site: ProjectSite; data: SiteData }) {
  const bim = useStore(({ project }) => project.bim);
  // Moves each corner of the model's outline from building to survey coordinates, so a change of
  // the site's placement moves it in the preview. Without a model or an outline the result is
  // null, never undefined, and the bounds and the drawing receive that null.
  const footprint = useMemo(
    () => (bim && modelFootprint(bim)?.map((corner) => buildingToSite(corner, site))) ?? null,
    [bim, site],
  );
  const bounds = useMemo(() => previewBounds(data, footprint), [data, footprint]);
  // Like bounds, this keeps its identity while the data and the footprint do, so a render for
  // another reason hands usePanZoom the same inputs as before.
  const paint = useCallback(
    (context: CanvasRenderingContext2D, view: PlanView) => drawSurvey(context, view, data, footprint),
    [data, footprint],
  );
  const { canvas } = usePanZoom({ bounds, paint });
  // A canvas takes no keyboard focus by itself; the tabIndex of 0 puts it in the tab order.
  return (
    <div className={styles.preview}>
      <canvas ref={canvas} tabIndex={0} aria-label="Προεπισκόπηση τοπογραφικού" />
    </div>
  );
}
