import { Modal } from "../components/Modal";
import styles from "./PicturePreview.module.css";

/** A picture over the whole window; a press anywhere or Escape closes it. */
export const PicturePreview = ({ dataUrl, onClose }: { dataUrl: string; onClose(): void }) => (
  <Modal label="Προεπισκόπηση" className={styles.preview} onClose={onClose}>
    <img src={dataUrl} alt="" />
  </Modal>
);
