import { Component, type ReactNode } from "react";
import { messageOf } from "../../shared/text/messageOf";
import styles from "./App.module.css";

interface Props {
  /** What fails, as the user calls it. */
  part: string;
  /** Counts the projects that were opened: the next one may be shown again. */
  opened?: number;
  children: ReactNode;
}

/** A fault in one part of the window leaves the rest of it, and with it the project, at hand. */
export class ScreenGuard extends Component<Props, { fault: string | null }> {
  override state = { fault: null };

  static getDerivedStateFromError(error: unknown) {
    return { fault: messageOf(error) };
  }

  override componentDidUpdate({ opened }: Props) {
    if (opened !== this.props.opened && this.state.fault !== null) this.setState({ fault: null });
  }

  override render() {
    const { fault } = this.state;
    if (fault === null) return this.props.children;
    return (
      <p role="alert" className={styles.fault}>
        {this.props.part} δεν μπορεί να εμφανιστεί ({fault}). Το έργο είναι άθικτο: αποθήκευσέ το και άνοιξε ξανά την
        εφαρμογή.
      </p>
    );
  }
}
