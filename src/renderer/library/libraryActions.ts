import { refreshModels, refreshTextureSets } from "../graphics/libraryLists";
import { store } from "../store/store";
import { refreshLibraryState } from "./libraryStatus";

/** Whatever another folder holds is known at once. */
async function readAgain(): Promise<void> {
  await refreshLibraryState();
  void refreshTextureSets();
  void refreshModels();
}

/** Answers whether the user chose one. */
export async function pickLibraryFolder(): Promise<boolean> {
  const folder = await window.tirva.library.pickFolder();
  if (!folder) return false;
  store().toast(`Φάκελος βιβλιοθήκης: ${folder}`);
  await readAgain();
  return true;
}

export async function takeDefaultFolder(): Promise<void> {
  await window.tirva.library.setFolder(null);
  await readAgain();
}

export async function cancelDownload(): Promise<void> {
  await window.tirva.library.fetchCancel();
  await refreshLibraryState();
}
