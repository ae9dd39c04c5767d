import { Turns } from "../turns";
import { Viewport } from "./Viewport";

/** Pictures that are wanted together follow each other faster than this. */
const KEPT_MS = 10_000;

/** A viewport that nobody sees. It stays for a while: making it, and its scene, takes longer than most pictures. */
export class OffscreenWebGL {
  private viewport: Viewport | null = null;
  private readonly turns = new Turns();
  private idle = 0;

  use<Result>(work: (viewport: Viewport) => Promise<Result>): Promise<Result> {
    return this.turns.take(async () => {
      clearTimeout(this.idle);
      this.viewport ??= new Viewport(document.createElement("canvas"));
      try {
        return await work(this.viewport);
      } catch (error) {
        // Its graphics context may be gone for good.
        this.close();
        throw error;
      } finally {
        this.idle = window.setTimeout(() => this.close(), KEPT_MS);
      }
    });
  }

  close(): void {
    clearTimeout(this.idle);
    this.viewport?.dispose();
    this.viewport = null;
  }
}
