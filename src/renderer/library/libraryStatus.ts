import { useEffect } from "react";
import { create } from "zustand";
import type { FetchStatus, LibrarySummary } from "../../shared/channels/library";
import { counted } from "../../shared/text/counted";
import { refreshModels, refreshTextureSets } from "../graphics/libraryLists";
import { store } from "../store/store";

interface LibraryState {
  /** What the folders hold; null until it is read. */
  summary: LibrarySummary | null;
  /** Of the download of the whole library. */
  status: FetchStatus | null;
  /** What the online catalogue offers, once it was reached. */
  counts: { materials: number } | null;
}

const useLibrary = create<LibraryState>()(() => ({ summary: null, status: null, counts: null }));

let refreshing: Promise<void> | null = null;

/** What can't be read stays as it was. All who ask meanwhile wait for the same answer. */
export function refreshLibraryState(): Promise<void> {
  refreshing ??= readState()
    .catch(() => {})
    .finally(() => {
      refreshing = null;
    });
  return refreshing;
}

async function readState(): Promise<void> {
  const { library } = window.tirva;
  const [summary, status] = await Promise.all([library.bundled(), library.fetchStatus().catch(() => null)]);
  useLibrary.setState({ summary, status });
}

/** A list this short is what is left of a failure. */
const TOO_FEW = 100;

/** For the estimates of what a download brings. */
export async function loadCatalogCounts(): Promise<void> {
  if (useLibrary.getState().counts) return;
  const catalog = await window.tirva.library.catalog(false).catch(() => null);
  const materials = catalog?.items.length ?? 0;
  if (materials > TOO_FEW) useLibrary.setState({ counts: { materials } });
}

/** Also while no screen of the library is open: a download goes on for hours. */
export function followLibrary(): () => void {
  return window.tirva.library.onFetchProgress((status) => {
    const wasRunning = useLibrary.getState().status?.running;
    useLibrary.setState({ status });
    if (!wasRunning || status.running) return;
    void refreshLibraryState();
    void refreshTextureSets();
    void refreshModels();
    const news = endOf(status);
    if (news) store().toast(news);
  });
}

function endOf({ error, progress }: FetchStatus): string | null {
  if (error) return `Σφάλμα λήψης βιβλιοθήκης: ${error}`;
  if (progress?.phase === "cancelled") return "Η λήψη της βιβλιοθήκης διακόπηκε — ό,τι κατέβηκε παραμένει.";
  if (progress?.phase !== "done") return null;
  const { length } = progress.failed;
  const failures =
    length > 0
      ? ` · ${counted(length, "αποτυχία — η επόμενη λήψη την ξαναδοκιμάζει", "αποτυχίες — η επόμενη λήψη τις ξαναδοκιμάζει")}`
      : "";
  return `Βιβλιοθήκη: ${progress.message || "έτοιμη"}${failures}`;
}

/** The library as it is now, read again when a screen of it opens. */
export function useLibraryState(): LibraryState {
  useEffect(() => {
    void refreshLibraryState();
  }, []);
  return useLibrary();
}

export const libraryMissing = ({ summary }: Pick<LibraryState, "summary">): boolean =>
  summary !== null && summary.materials + summary.hdris + summary.models === 0;
