/** Lets others wait until work that may begin anew at any time has come to rest. */
export class Settling {
  private rest: Promise<void> | null = null;
  private rested = () => {};

  begin(): void {
    this.rest ??= new Promise((resolve) => {
      this.rested = resolve;
    });
  }

  end(): void {
    this.rest = null;
    this.rested();
  }

  async settled(): Promise<void> {
    // Whoever waited longer may have begun something new.
    while (this.rest) await this.rest;
  }
}
