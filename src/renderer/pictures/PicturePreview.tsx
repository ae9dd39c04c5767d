import { useEffect, useRef } from "react";
import styles from "./PicturePreview.module.css";

/** A picture over the whole window; a click or Escape closes it. */
export function PicturePreview({ dataUrl, onClose }: { dataUrl: string; onClose(): void }) {
  const dialog = useRef<HTMLDialogElement>(null);
  useEffect(() => {
    dialog.current?.showModal();
  }, []);
  return (
    // biome-ignore lint/a11y/useKeyWithClickEvents: Escape closes a dialog
    <dialog ref={dialog} className={styles.preview} aria-label="Προεπισκόπηση" onClick={onClose} onClose={onClose}>
      <img src={dataUrl} alt="" />
    </dialog>
  );
}
