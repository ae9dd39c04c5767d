import { useEffect } from "react";

/** Escape lays the chosen tool down, unless it is typed into a field. */
export function useEscape(onEscape: () => void): void {
  useEffect(() => {
    const listen = ({ key, target }: KeyboardEvent) => {
      if (key === "Escape" && !(target as Element).matches?.("input, select, dialog *")) onEscape();
    };
    window.addEventListener("keydown", listen);
    return () => window.removeEventListener("keydown", listen);
  }, [onEscape]);
}
