import { useEffect, useState } from "react";
import { useBilling } from "../account/billingStore";

type Availability = Awaited<ReturnType<typeof window.tirva.site.satelliteAvailable>>;

/** Whether satellite images can be had, and why not. Each login and logout asks anew; null while nobody knows. */
export function useSatelliteAvailable(): Availability | null {
  const mode = useBilling((billing) => billing.mode);
  const [answer, setAnswer] = useState<Availability | null>(null);
  // biome-ignore lint/correctness/useExhaustiveDependencies: the mode is the reason to ask again
  useEffect(() => {
    let isLast = true;
    window.tirva.site.satelliteAvailable().then(
      (now) => isLast && setAnswer(now),
      () => isLast && setAnswer(null),
    );
    return () => {
      isLast = false;
    };
  }, [mode]);
  return answer;
}
