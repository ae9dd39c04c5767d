import { create } from "zustand";
import { whenOpened } from "../store/whenOpened";

/** Whether the drawings that were read are on show for a choice, over a 3D plan that is there already. */
export const usePlanPicker = create<{
  isOpen: boolean;
  /** The dropped folder that the drawings came in. */
  folder?: string;
}>()(() => ({ isOpen: false }));

export const openPicker = (folder?: string): void => usePlanPicker.setState({ isOpen: true, folder }, true);

export const closePicker = (): void => usePlanPicker.setState({ isOpen: false }, true);
whenOpened(closePicker);
