/** What reading a file may still cost, in points that are made, moved or looked at. */
export interface Effort {
  /** Throws when nothing is left. Paid first: what costs too much isn't even begun. */
  spend(points: number): void;
}

export class TooMuchWork extends Error {
  constructor() {
    super(
      "Το αρχείο ζητά πολύ περισσότερη δουλειά απ' όση δικαιολογεί το μέγεθός του: μάλλον έχει χαλάσει. Εξήγαγέ το ξανά.",
    );
  }
}

const LEAST = 3_000_000;
const PER_BYTE = 20;

/**
 * A few kilobytes can ask for any number of copies, and of copies of these. The allowance is ten times what the largest
 * real files take. It counts work, never time: what opens here opens on every machine.
 */
export function effortFor(bytes: number): Effort {
  let left = LEAST + PER_BYTE * bytes;
  return {
    spend(points) {
      left -= points;
      if (!(left >= 0)) throw new TooMuchWork();
    },
  };
}
