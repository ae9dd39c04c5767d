/** The keys that are held down, by their place on the keyboard: layouts don't matter. */
export class HeldKeys {
  readonly codes = new Set<string>();
  private readonly listening = new AbortController();

  constructor() {
    const { signal } = this.listening;
    const hold = (event: KeyboardEvent) => {
      // macOS never tells that a key was let go while Command was held.
      const isCommand = event.metaKey || event.ctrlKey;
      if (!isCommand && !isTyping(event.target)) this.codes.add(event.code);
    };
    window.addEventListener("keydown", hold, { signal });
    window.addEventListener("keyup", (event) => this.codes.delete(event.code), { signal });
    // Another window gets the key's release.
    window.addEventListener("blur", () => this.codes.clear(), { signal });
  }

  dispose(): void {
    this.listening.abort();
    this.codes.clear();
  }
}

const isTyping = (target: EventTarget | null): boolean =>
  target instanceof HTMLElement && (target.isContentEditable || target.matches("input, textarea, select"));
