/** Steps that the graphics card may have before it: with one it would wait for the page between two of them. */
const MOST = 2;

/**
 * What a WebGL card was given and hasn't done yet. Calls return at once, however slow the card is: a page that goes on
 * drawing is no longer answered for minutes, and neither is whoever gives the picture up.
 */
export class CardQueue {
  private readonly gl: WebGL2RenderingContext;
  private fences: WebGLSync[] = [];

  constructor(gl: WebGL2RenderingContext) {
    this.gl = gl;
  }

  /** A step has been handed over. */
  add(): void {
    const fence = this.gl.fenceSync(this.gl.SYNC_GPU_COMMANDS_COMPLETE, 0);
    // Without a context nothing is under way.
    if (!fence) return;
    this.fences.push(fence);
    this.gl.flush();
  }

  get isFull(): boolean {
    const { gl } = this;
    this.fences = this.fences.filter((fence) => {
      const isUnderWay = !gl.isContextLost() && gl.getSyncParameter(fence, gl.SYNC_STATUS) === gl.UNSIGNALED;
      if (!isUnderWay) gl.deleteSync(fence);
      return isUnderWay;
    });
    return this.fences.length >= MOST;
  }

  async caughtUp(): Promise<void> {
    while (this.isFull) await new Promise((resolve) => setTimeout(resolve, 4));
  }
}
