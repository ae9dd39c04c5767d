import { type ReactNode, useLayoutEffect, useRef } from "react";
import { create } from "zustand";
import { classes } from "./classes";
import styles from "./Modal.module.css";

/** Open ones, the uppermost last. Only what lies inside that one can be seen and clicked. */
const useOpenModals = create<{ modals: readonly HTMLDialogElement[] }>()(() => ({ modals: [] }));

export const useUppermostModal = (): HTMLDialogElement | undefined => useOpenModals(({ modals }) => modals.at(-1));
export const isModalOpen = (): boolean => useOpenModals.getState().modals.length > 0;

interface ModalProps {
  label: string;
  className?: string;
  /** What Escape and a press beside it do. Without it neither does anything: only what stands inside leads out. */
  onClose?(): void;
  children: ReactNode;
}

/** Lies over the page and keeps the focus; the last one opened lies on top. Focus starts in `data-first`, if any. */
export function Modal({ label, className, onClose, children }: ModalProps) {
  const dialog = useRef<HTMLDialogElement>(null);
  // A layout effect ends while the element still stands in the page: only then does the focus go back.
  useLayoutEffect(() => {
    const element = dialog.current;
    if (!element) return;
    element.showModal();
    element.querySelector<HTMLElement>(":is(button, input, [tabindex])[data-first], [data-first] input")?.focus();
    useOpenModals.setState(({ modals }) => ({ modals: [...modals, element] }));
    return () => {
      useOpenModals.setState(({ modals }) => ({ modals: modals.filter((other) => other !== element) }));
      element.close();
    };
  }, []);
  return (
    <dialog
      ref={dialog}
      aria-label={label}
      className={classes(styles.modal, className)}
      // After a few presses Escape closes a dialog although its cancelling is prevented.
      closedby={onClose ? "closerequest" : "none"}
      onCancel={(event) => {
        // Fields inside tell of a cancelled choice by the same event.
        if (event.target !== dialog.current) return;
        event.preventDefault();
        // A field that stores what it holds when it is left does so now.
        if (document.activeElement instanceof HTMLElement) document.activeElement.blur();
        onClose?.();
      }}
      onMouseDown={(event) => {
        if (event.target === dialog.current) onClose?.();
      }}
    >
      {children}
    </dialog>
  );
}
