import { Component, type ReactNode } from "react";

/** A fault in the screen of one stage leaves the rest of the window, and with it the project, at hand. */
export class ScreenGuard extends Component<{ children: ReactNode }, { fault: string | null }> {
  override state = { fault: null };

  static getDerivedStateFromError(error: unknown) {
    return { fault: error instanceof Error ? error.message : String(error) };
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
