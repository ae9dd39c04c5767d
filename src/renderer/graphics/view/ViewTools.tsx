/*
 * Buttons that steer a 3D view from outside it. They read `view.current` at the click, not while
 * rendering, so a click does nothing as long as no handle is there.
 */
import type { RefObject } from "react";
import { Button } from "../../components/Button";
import type { Viewport3DHandle } from "./viewport3DHandle";

interface ViewToolsProps {
  view: RefObject<Viewport3DHandle | null>;
}

export const FitAll = ({ view, disabled }: ViewToolsProps & { disabled?: boolean }) => (
  <Button small title="Ολόκληρο το μοντέλο, από ψηλά" disabled={disabled} onClick={() => view.current?.fitAll()}>
    ⤢ Όλο
  </Button>
);

/** Ways to look at the model, wherever it is shown in 3D. */
export const ViewTools = ({ view }: ViewToolsProps) => (
  <>
    <FitAll view={view} />
    <Button small onClick={() => view.current?.toggleFirstPerson()}>
      🚶 Περιήγηση
    </Button>
  </>
);
