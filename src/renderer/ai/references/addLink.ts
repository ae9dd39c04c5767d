/*
 * Fetches a product page through the preload bridge and stores it as one enabled reference, with
 * its picture if it has one.
 */
import { attempt, whileOpen } from "../../store/attempt";
import { store } from "../../store/store";
import { newReference } from "./addPhotographs";

const LONGEST_LABEL = 80;
const LONGEST_DESCRIPTION = 600;

/** Keeps what a product page says and shows; answers whether it could be read. */
export async function addLink(address: string): Promise<boolean> {
  let isAdded = false;
  await attempt("Δεν ήταν δυνατή η ανάγνωση του link", async () => {
    const { title, description, dataUrl, finalUrl } = await whileOpen(window.tirva.refs.fetchLink(address));
    // A missing or empty title gives way to the address, so the row has a label.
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
    // Reached only if nothing above threw; otherwise the answer stays false.
    isAdded = true;
  });
  return isAdded;
}
