import { useStore } from "./store";

/** Worked on for as long as they have the focus; with everything else a gesture lasts from press to release. */
const TYPED = "input:not([type=range], [type=checkbox], [type=radio]), textarea, [contenteditable=true]";

const SLIDER = "input[type=range]";

const isOn = ({ target }: Event, selector: string): boolean =>
  !!(target as Partial<Element> | null)?.matches?.(selector);
const isTyped = (event: Event): boolean => isOn(event, TYPED);

/** Makes each drag, and each visit to a text field, one step back, however many changes it stores on its way. */
export function watchGestures(): () => void {
  const { beginGesture, endGesture } = useStore.getState();
  let dragging = false;
  const release = () => {
    if (dragging) endGesture();
    dragging = false;
  };

  const handlers: Record<string, (event: Event) => void> = {
    pointerdown(event) {
      if (isTyped(event)) return;
      dragging = true;
      beginGesture();
    },
    pointerup: release,
    pointercancel: release,
    focusin(event) {
      if (isTyped(event)) beginGesture();
    },
    focusout(event) {
      if (!isTyped(event) && !isOn(event, SLIDER)) return;
      // The press that leaves a field comes first; what the field stores then is no part of the new drag.
      if (dragging) beginGesture();
      else endGesture();
    },
    keydown(event) {
      const { key, repeat } = event as KeyboardEvent;
      // Enter accepts or sends: what comes after it is something new.
      if (key === "Enter" && isTyped(event)) beginGesture();
      // A key that is held moves a slider as a drag does.
      if (!repeat && isOn(event, SLIDER)) beginGesture();
    },
    keyup(event) {
      if (isOn(event, SLIDER)) endGesture();
    },
  };
  for (const [type, handler] of Object.entries(handlers)) window.addEventListener(type, handler);
  return () => {
    for (const [type, handler] of Object.entries(handlers)) window.removeEventListener(type, handler);
  };
}
