const TOO_MANY_FILES = "Είναι ανοιχτά πάρα πολλά αρχεία: κλείσε άλλα προγράμματα και δοκίμασε ξανά";

/** What the system's codes mean for the user. */
const SENTENCES = new Map([
  ["ENOSPC", "Ο δίσκος είναι γεμάτος: ελευθέρωσε χώρο και δοκίμασε ξανά"],
  ["EDQUOT", "Ο χώρος που σου αναλογεί στον δίσκο τελείωσε: ελευθέρωσε χώρο και δοκίμασε ξανά"],
  ["EBUSY", "Το αρχείο είναι ανοιχτό σε άλλο πρόγραμμα: κλείσε το εκεί και δοκίμασε ξανά"],
  ["EACCES", "Δεν επιτρέπεται η πρόσβαση: το αρχείο είναι κλειδωμένο ή δεν έχεις δικαίωμα στον φάκελο"],
  ["EPERM", "Δεν επιτρέπεται η πρόσβαση: το αρχείο είναι κλειδωμένο ή δεν έχεις δικαίωμα στον φάκελο"],
  ["EMFILE", TOO_MANY_FILES],
  ["ENFILE", TOO_MANY_FILES],
  ["EROFS", "Ο δίσκος δέχεται μόνο ανάγνωση: διάλεξε άλλον φάκελο"],
  ["ENOENT", "Το αρχείο ή ο φάκελος δεν υπάρχει πια"],
  ["EISDIR", "Με αυτό το όνομα υπάρχει φάκελος, όχι αρχείο: διάλεξε άλλο όνομα"],
  ["ENAMETOOLONG", "Το όνομα του αρχείου είναι πολύ μεγάλο: διάλεξε ένα μικρότερο"],
  ["ERR_STRING_TOO_LONG", "Το αρχείο είναι πολύ μεγάλο για να διαβαστεί"],
  ["ERR_FS_FILE_TOO_LARGE", "Το αρχείο είναι πολύ μεγάλο για να διαβαστεί"],
]);

/** The user's sentence with the system's own words behind it; other failures keep their message. */
export function describeFileError(error: unknown): string {
  const { code, message }: NodeJS.ErrnoException = error instanceof Error ? error : new Error(String(error));
  // The one way in which the engine says that a text can't grow further.
  const sentence =
    error instanceof RangeError && message === "Invalid string length"
      ? "Το έργο είναι πολύ μεγάλο για ένα αρχείο: σβήσε παλιά render ή εικόνες AI"
      : SENTENCES.get(code ?? "");
  return sentence ? `${sentence} (${message}).` : message;
}

/** The same work, failing with the user's sentence. */
export function withFileErrors<Handlers extends object>(handlers: Handlers): Handlers {
  const told = Object.entries<(...args: unknown[]) => unknown>(handlers as never).map(([channel, work]) => [
    channel,
    async (...args: unknown[]) => {
      try {
        return await work(...args);
      } catch (error) {
        throw new Error(describeFileError(error));
      }
    },
  ]);
  return Object.fromEntries(told) as Handlers;
}
