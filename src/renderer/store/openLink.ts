import { attempt } from "./attempt";

/** Opens a page in the system's browser; where none does, the error line says so. */
export const openLink = (address: string | Promise<string>): Promise<void> =>
  attempt("Ο σύνδεσμος δεν άνοιξε", async () => window.tirva.app.openExternal(await address));
