/*
 * Lays out the export screen: presentation and elevations on one side, files for other programs on
 * the other, the gallery below. One exports object goes to all the cards, so a long export started
 * in one blocks the buttons of the others. The elevations are saved through the preview viewport
 * on this page, which is reached by a shared getter.
 */
import { useRef } from "react";
import { DEFAULT_PARAMS } from "../../../shared/bim/params";
import { useFreshModel } from "../../building/useFreshModel";
import { useWholeBuilding } from "../../building/wholeBuilding";
import { Card } from "../../components/Card";
import { Viewport3D } from "../../graphics/view/Viewport3D";
import type { Viewport3DHandle } from "../../graphics/view/viewport3DHandle";
import { TrelvixCards } from "../../guide/TrelvixCard";
import { useSceneSetup } from "../../scene/useSceneSetup";
import { useStore } from "../../store/store";
import { Reminder } from "../../terms/Reminder";
import { StageTitle } from "../StageTitle";
import { ExportButton } from "./ExportButton";
import styles from "./ExportStage.module.css";
import { saveElevations } from "./exportActions";
import { FilesCard } from "./FilesCard";
import { GalleryCard } from "./GalleryCard";
import { PresentationCard } from "./PresentationCard";
import { buildingAlone, pinnedAlone, sceneAlone } from "./standingAlone";
import { useExports } from "./useExports";

/** Everything that leaves the application: on the left what people look at, on the right what programs open. */
export function ExportStage() {
  // Tested only for being there. What the preview draws is the model of the whole building, which
  // comes from useWholeBuilding and may still be null when this one exists.
  const bim = useStore((state) => state.project.bim);
  const setup = useSceneSetup();
  const building = useWholeBuilding();
  const exports = useExports();
  const preview = useRef<Viewport3DHandle>(null);
  // A getter, not the handle: the ref is null until the preview has mounted, and is null again
  // once it unmounts. Reading it at the moment of saving gives the current viewport, where a value
  // taken during render could be out of date.
  const view = () => preview.current;
  // Stands above the early return, as all hooks must: React needs the same hooks in the same order
  // on every render, with or without a model.
  useFreshModel();
  // Both are needed from here on: the preview can't be set up without a scene.
  if (!bim || !setup) return <p>Δεν υπάρχει μοντέλο.</p>;
  // While building is null the page already stands, but the elevations button is disabled, the
  // presentation card is told it isn't ready, and no preview is mounted.
  return (
    <>
      <StageTitle
        stage="export"
        text="Το μοντέλο εξάγεται σε ανοιχτά πρότυπα ώστε να συνεχίσεις σε Revit / ArchiCAD / BlenderBIM (IFC) ή Blender / Unreal / Twinmotion (glTF). Το έργο (.tirva.json) κρατά όλα τα στάδια για να επιστρέψεις αργότερα."
        note={<Reminder kind="export" />}
      >
        Εξαγωγή
      </StageTitle>
      <div className={styles.columns}>
        <div>
          <PresentationCard exports={exports} view={view} isReady={building !== null} />
          <Card
            className={styles.elevations}
            title="Όψεις & κάτοψη (ορθογραφικές)"
            aside={
              <ExportButton
                exports={exports}
                kind="elevations"
                sign="📐"
                disabled={!building}
                save={(project) => saveElevations(project, view)}
              >
                Εξαγωγή όψεων .png
              </ExportButton>
            }
          >
            <p className={styles.note}>
              Β/Α/Ν/Δ όψεις και κάτοψη από πάνω σε ένα φύλλο PNG, με τα υλικά της σκηνής (ο Βορράς από τις παραμέτρους).
            </p>
            {building?.bim && (
              <div className={styles.preview}>
                <Viewport3D
                  ref={preview}
                  bim={buildingAlone(building.bim)}
                  setup={sceneAlone(setup)}
                  annotations={pinnedAlone(building.annotations)}
                  surroundings={null}
                  params={building.params ?? DEFAULT_PARAMS}
                  activeCameraId="__fit__"
                  minHeight={180}
                />
              </div>
            )}
          </Card>
        </div>
        <div>
          <FilesCard exports={exports} />
        </div>
      </div>
      <GalleryCard />
      <TrelvixCards stage="export" />
    </>
  );
}
