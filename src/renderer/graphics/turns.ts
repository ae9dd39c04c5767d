/** Lets each piece of work wait for the one before it. */
export class Turns {
  private last: Promise<unknown> = Promise.resolve();

  take<Result>(work: () => Result | Promise<Result>): Promise<Result> {
    const turn = this.last.catch(() => {}).then(work);
    this.last = turn;
    return turn;
  }
}
