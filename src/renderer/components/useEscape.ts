import { useEffect } from "react";

/** Escape lays down what is in hand, unless it is pressed in an `except`: by default where one types. */
export function useEscape(onEscape: () => void, except = "input, select, dialog *"): void {
  useEffect(() => {
    const listen = ({ key, target }: KeyboardEvent) => {
      if (key === "Escape" && !(target as Element).matches?.(except)) onEscape();
    };
    window.addEventListener("keydown", listen);
    return () => window.removeEventListener("keydown", listen);
  }, [onEscape, except]);
}
