type Listener = (payload: unknown) => void;

/** Who listens to which pushed channel. */
export function subscriptions() {
  const channels = new Map<string, Set<Listener>>();
  return {
    listen(channel: string, listener: Listener): () => void {
      const listeners = channels.get(channel) ?? new Set();
      channels.set(channel, listeners);
      // A function of its own, so that the same listener may subscribe twice.
      const own: Listener = (payload) => listener(payload);
      listeners.add(own);
      return () => listeners.delete(own);
    },
    tell(channel: string, payload: unknown): void {
      for (const listener of [...(channels.get(channel) ?? [])]) listener(payload);
    },
  };
}
