import type { ChargeEvent } from "../../shared/channels/records";
import { isRecord } from "../../shared/isRecord";

type Listener = (charge: ChargeEvent) => void;

export interface Charges {
  /** Returns what ends this subscription. */
  onCharge(listener: Listener): () => void;
  /** Takes what a reply of the backend tells of its cost, if anything. */
  reportCharge(raw: unknown): void;
}

export function makeCharges(): Charges {
  const listeners = new Set<Listener>();
  return {
    onCharge(listener) {
      listeners.add(listener);
      return () => void listeners.delete(listener);
    },
    reportCharge(raw) {
      if (!isRecord(raw) || typeof raw.charged !== "number" || typeof raw.balance !== "number") return;
      for (const listener of listeners) {
        // The call that was charged has succeeded, whatever becomes of its report.
        try {
          listener({ charged: raw.charged, balance: raw.balance });
        } catch {}
      }
    },
  };
}
