import type { ReactNode } from "react";
import { Button } from "../../components/Button";
import styles from "./Menu.module.css";

interface MenuHeadProps {
  /** What the controls below it belong to. */
  children: ReactNode;
  /** Beside the button that closes them. */
  action?: ReactNode;
  onClose(): void;
}

export const MenuHead = ({ children, action, onClose }: MenuHeadProps) => (
  <header className={styles.head}>
    <span>{children}</span>
    <span className={styles.ends}>
      {action}
      <Button small tone="quiet" onClick={onClose}>
        Κλείσιμο
      </Button>
    </span>
  </header>
);
