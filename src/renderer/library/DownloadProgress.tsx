import type { ReactNode } from "react";
import type { FetchProgress, FetchStatus } from "../../shared/channels/library";
import { formatBytes } from "../../shared/library/libraryPresets";
import { Busy } from "../components/Busy";
import { Button } from "../components/Button";
import styles from "./DownloadProgress.module.css";
import { cancelDownload } from "./libraryActions";

export const PHASES: Readonly<Record<FetchProgress["phase"], string>> = {
  catalog: "κατάλογος",
  materials: "υλικά",
  hdri: "ουρανοί HDRI",
  models: "3D μοντέλα",
  done: "ολοκληρώθηκε",
  cancelled: "διακόπηκε",
};

const percentOf = ({ done, total }: FetchProgress): number => (total > 0 ? Math.round((100 * done) / total) : 0);

/** " 148/260 (57%)", where there is something to count. */
export const countText = (progress: FetchProgress | null, lead = " "): string =>
  progress && progress.total > 1 ? `${lead}${progress.done}/${progress.total} (${percentOf(progress)}%)` : "";

export const currentText = (progress: FetchProgress | null): string =>
  progress?.current ? ` · ${progress.current}` : "";

interface DownloadProgressProps {
  progress: FetchProgress | null;
  /** What is being fetched, and how far it is. */
  children: ReactNode;
  /** Stands at the end of the line. */
  action: ReactNode;
}

/** Where the download of the library is. */
export const DownloadProgress = ({ progress, children, action }: DownloadProgressProps) => (
  <div className={styles.progress}>
    <Busy>{children}</Busy>
    <span className={styles.bytes}>{progress && formatBytes(progress.bytes)}</span>
    {action}
    <progress max={100} value={progress ? percentOf(progress) : 0} />
  </div>
);

export const StopDownload = ({ status }: { status: FetchStatus }) => (
  <Button tone="danger" small disabled={status.stopping} onClick={cancelDownload}>
    {status.stopping ? "Διακόπτεται…" : "✕ Διακοπή"}
  </Button>
);
