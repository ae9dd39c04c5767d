import { Component, type ReactNode } from "react";
import { messageOf } from "../../shared/text/messageOf";

/** A fault in the screen of one stage leaves the rest of the window, and with it the project, at hand. */
export class ScreenGuard extends Component<{ children: ReactNode }, { fault: string | null }> {
  override state = { fault: null };

  static getDerivedStateFromError(error: unknown) {
    return { fault: messageOf(error) };
  }

  override render() {
    const { fault } = this.state;
    if (fault === null) return this.props.children;
    return (
      <p role="alert">
        Αυτό το στάδιο δεν μπορεί να εμφανιστεί ({fault}). Το έργο είναι άθικτο: αποθήκευσέ το και άνοιξε ξανά την
        εφαρμογή.
      </p>
    );
  }
}
