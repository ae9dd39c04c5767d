/*
 * Saves the 3D plan as an image, a PDF or a model, under a name made from the project and the
 * floor. Each export gives `save` a function that makes the content, hands it to
 * `window.tirva.project` and answers with the line to show, or with null where no path came back.
 * `save` wraps them all alike: it clears the last error, keeps `busy` set while the work runs, and
 * puts what is thrown in the window's error line.
 */
import { bytesToBase64 } from "../../shared/geometry/meshEncoding";
import { counted } from "../../shared/text/counted";
import { messageOf } from "../../shared/text/messageOf";
import { safeName } from "../../shared/text/safeFileName";
import { base64Of } from "../lib/dataUrl";
import { rememberOpened } from "../store/opened";
import { store } from "../store/store";
import { type PlanImageSize, planImage, planModel, planPdf } from "./planExports";
import { usePlan3D } from "./progress";

const filterOf = (name: string, extension: string) => [{ name, extensions: [extension] }];

const stemOf = (title: string): string => safeName(`${store().project.name} - ${title}`);

export const exportImage = (kind: "png" | "jpg", size: PlanImageSize, title: string): Promise<void> =>
  save(`Εικόνα ${kind.toUpperCase()}…`, "Εξαγωγή εικόνας", async () => {
    const image = base64Of(await planImage(kind, size));
    const filter = kind === "png" ? filterOf("PNG", "png") : filterOf("JPEG", "jpg");
    const path = await window.tirva.project.exportBinary(image, `${stemOf(title)}.${kind}`, filter);
    return path && `Η εικόνα αποθηκεύτηκε: ${path}`;
  });

export const exportPdf = (): Promise<void> =>
  save("PDF…", "Εξαγωγή PDF", async () => {
    const name = `${safeName(store().project.name)} - 3D κάτοψη.pdf`;
    // Replaces the text that `save` has set with the page now being made; `save` clears it at the
    // end.
    const { bytes, pages } = await planPdf((busy) => usePlan3D.setState({ busy }));
    const path = await window.tirva.project.exportBinary(bytesToBase64(bytes), name, filterOf("PDF", "pdf"));
    return path && `Το PDF (${counted(pages, "σελίδα", "σελίδες")}) αποθηκεύτηκε: ${path}`;
  });

export const exportModel = (kind: "glb" | "obj", title: string): Promise<void> =>
  save(`${kind.toUpperCase()}…`, `Εξαγωγή ${kind.toUpperCase()}`, async () => {
    // Taken once, so that the OBJ and the `.mtl` name given to it share a stem.
    const stem = stemOf(title);
    const { project } = window.tirva;
    let path: string | null;
    if (kind === "glb") {
      path = await project.exportBinary((await planModel("glb")).glb, `${stem}.glb`, filterOf("glTF binary", "glb"));
    } else {
      const { obj, mtl } = await planModel("obj", `${stem}.mtl`, `${store().project.name} · ${title}`);
      path = await project.exportObj(obj, mtl, `${stem}.obj`);
    }
    return path && `Το μοντέλο αποθηκεύτηκε: ${path}`;
  });

/** `write` answers what to say, or null when the user has closed the dialog. */
async function save(busy: string, failure: string, write: () => Promise<string | null>): Promise<void> {
  // Remembered before the work starts, as another project may be opened while it runs.
  const isOpen = rememberOpened(store);
  const { setError, toast, completeStage } = store();
  setError(null);
  usePlan3D.setState({ busy });
  try {
    const line = await write();
    // Nothing was written: no message, and the stage stays as it was.
    if (!line) return;
    toast(line);
    // The message is shown in any case, but the stage belongs to the project that was exported, so
    // another one isn't marked.
    if (isOpen()) completeStage("export");
  } catch (error) {
    setError(`${failure}: ${messageOf(error)}`);
  } finally {
    usePlan3D.setState({ busy: null });
  }
}
