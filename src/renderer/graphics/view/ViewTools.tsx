import type { RefObject } from "react";
import { Button } from "../../components/Button";
import type { Viewport3DHandle } from "./viewport3DHandle";

/** Ways to look at the model, wherever it is shown in 3D. */
export const ViewTools = ({ view }: { view: RefObject<Viewport3DHandle | null> }) => (
  <>
    <Button small onClick={() => view.current?.fitAll()}>
      ⤢ Όλο
    </Button>
    <Button small onClick={() => view.current?.toggleFirstPerson()}>
      🚶 Περιήγηση
    </Button>
  </>
);
