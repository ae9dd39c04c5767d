import { useEffect, useState } from "react";

/** What a question is answered, asked once when the component shows; until then, and when it fails, `first`. */
export function useAnswer<Answer>(ask: () => Promise<Answer>, first: Answer | (() => Answer)): Answer {
  const [answer, setAnswer] = useState(first);
  // biome-ignore lint/correctness/useExhaustiveDependencies: asked once
  useEffect(() => {
    let isShown = true;
    ask().then(
      (now) => isShown && setAnswer(() => now),
      () => {},
    );
    return () => {
      isShown = false;
    };
  }, []);
  return answer;
}
