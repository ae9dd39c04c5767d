import { attempt } from "../../store/attempt";
import { rememberOpened } from "../../store/opened";
import { store } from "../../store/store";
import { newReference } from "./addPhotographs";

const LONGEST_LABEL = 80;
const LONGEST_DESCRIPTION = 600;

/** Keeps what a product page says and shows; answers whether it could be read. */
export async function addLink(address: string): Promise<boolean> {
  let isAdded = false;
  await attempt("Δεν ήταν δυνατή η ανάγνωση του link", async () => {
    const isOpen = rememberOpened(store);
    const { title, description, dataUrl, finalUrl } = await window.tirva.refs.fetchLink(address);
    if (!isOpen()) throw new Error("Στο μεταξύ άνοιξε άλλο έργο ή μοντέλο.");
    const reference = newReference({
      kind: "link",
      label: title?.slice(0, LONGEST_LABEL) || address,
      url: finalUrl,
      title,
      description: description?.slice(0, LONGEST_DESCRIPTION),
      dataUrl,
    });
    store().addReferences([reference]);
    store().toast(
      dataUrl ? "Το link προστέθηκε με την εικόνα της σελίδας." : "Το link προστέθηκε (χωρίς εικόνα — μόνο κείμενο).",
    );
    isAdded = true;
  });
  return isAdded;
}
