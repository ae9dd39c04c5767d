import { max, mix, renderOutput, texture, uniform, vec4 } from "three/tsl";
import {
  type Color,
  HalfFloatType,
  RenderPipeline,
  RenderTarget,
  SRGBColorSpace,
  Vector2,
  Vector3,
  type WebGPURenderer,
} from "three/webgpu";

/** Lays what is drawn on WebGPU over a plain colour, after it has been toned for the screen. */
export class BackdropPipeline {
  private readonly renderer: WebGPURenderer;
  private readonly target: RenderTarget;
  private readonly backdrop = uniform(new Vector3());
  private readonly pipeline: RenderPipeline;
  private readonly shown = { r: 0, g: 0, b: 0 };
  private readonly size = new Vector2();

  constructor(renderer: WebGPURenderer) {
    this.renderer = renderer;
    this.target = new RenderTarget(1, 1, { type: HalfFloatType, samples: renderer.samples });
    const picture = texture(this.target.texture);
    // Half a bright colour, toned, is more than half as bright: soft edges would shine.
    const whole = renderOutput(vec4(picture.rgb.div(max(picture.a, 0.001)), 1));
    this.pipeline = new RenderPipeline(renderer, vec4(mix(this.backdrop, whole.rgb, picture.a), 1));
    this.pipeline.outputColorTransform = false;
  }

  render(backdrop: Color, draw: () => void): void {
    const { renderer, target } = this;
    const { x, y } = renderer.getDrawingBufferSize(this.size);
    target.setSize(x, y);
    renderer.setRenderTarget(target);
    try {
      draw();
    } finally {
      renderer.setRenderTarget(null);
    }
    const { r, g, b } = backdrop.getRGB(this.shown, SRGBColorSpace);
    this.backdrop.value.set(r, g, b);
    this.pipeline.render();
  }

  dispose(): void {
    this.target.dispose();
    this.pipeline.dispose();
  }
}
