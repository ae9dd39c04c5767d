import { useEffect } from "react";
import { useIsBusy, useStore } from "../store/store";
import { knowPlans } from "./buildModel";

/** Reads the plans as they are now while the user looks at them, so that the model needn't wait for that. */
export function useKnownPlans(): void {
  const floors = useStore(({ project }) => project.floors);
  const isBusy = useIsBusy();
  useEffect(() => {
    if (isBusy || floors.length === 0) return;
    const left = new AbortController();
    knowPlans(left.signal).catch(() => {});
    return () => left.abort();
  }, [floors, isBusy]);
}
