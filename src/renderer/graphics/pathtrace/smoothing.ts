import {
  HalfFloatType,
  MathUtils,
  NearestFilter,
  NoBlending,
  type PerspectiveCamera,
  ShaderMaterial,
  type Texture,
  Vector2,
  type WebGLRenderer,
  WebGLRenderTarget,
} from "three";
import { FullScreenQuad } from "three/addons/postprocessing/Pass.js";
import type { BuiltScene } from "../kit/types";
import { SurfaceGuides } from "./surfaceGuides";

/** Each pass looks twice as far around as the one before it: together some 30 pixels. */
const PASSES = 4;

/**
 * Takes the grain out of traced pictures by an à-trous filter that stops at edges. Light changes slowly over a surface,
 * its colours don't: they are taken out, the light is spread over what belongs together, as far as its noise asks for,
 * and the colours are laid over it again. So textures and edges stay sharp. It keeps its shaders: a film needs them for
 * each frame.
 */
export class Smoothing {
  private readonly renderer: WebGLRenderer;
  private readonly guides: SurfaceGuides;
  private readonly passes = new Map<string, FullScreenQuad>();

  constructor(renderer: WebGLRenderer) {
    this.renderer = renderer;
    this.guides = new SurfaceGuides(renderer);
  }

  /** Whoever asks for the clean picture disposes it. */
  clean(picture: Texture, built: BuiltScene, camera: PerspectiveCamera): WebGLRenderTarget {
    const { width, height } = picture.image as { width: number; height: number };
    const guides = this.guides.draw(built, camera, width, height);
    const options = { type: HalfFloatType, minFilter: NearestFilter, magFilter: NearestFilter, depthBuffer: false };
    let [light, next] = [0, 1].map(() => new WebGLRenderTarget(width, height, options));
    const inputs = {
      picture,
      colors: guides.colors.texture,
      shapes: guides.shapes.texture,
      last: new Vector2(width - 1, height - 1),
      pixel: (2 * Math.tan(MathUtils.degToRad(camera.fov / 2))) / height,
    };
    const pass = (main: string, reach = 1) => {
      this.draw(next, main, { ...inputs, light: light.texture, reach });
      [light, next] = [next, light];
    };
    try {
      pass(TAKE_COLORS_OUT);
      pass(REMOVE_SPECKS);
      pass(FIND_GRAIN);
      pass(MEASURE_NOISE);
      for (let i = 0; i < PASSES; i++) pass(SPREAD, 2 ** i);
      pass(REMOVE_SPECKS);
      pass(LAY_COLORS_OVER);
      return light;
    } finally {
      next.dispose();
      guides.colors.dispose();
      guides.shapes.dispose();
    }
  }

  dispose(): void {
    this.guides.dispose();
    for (const quad of this.passes.values()) {
      (quad.material as ShaderMaterial).dispose();
      quad.dispose();
    }
  }

  private draw(target: WebGLRenderTarget, main: string, inputs: Record<string, unknown>): void {
    const { renderer, passes } = this;
    const quad = passes.get(main) ?? new FullScreenQuad(passMaterial(main));
    passes.set(main, quad);
    const { uniforms } = quad.material as ShaderMaterial;
    for (const [name, value] of Object.entries(inputs)) uniforms[name] = { value };
    const before = renderer.getRenderTarget();
    renderer.setRenderTarget(target);
    quad.render(renderer);
    renderer.setRenderTarget(before);
  }
}

const passMaterial = (main: string): ShaderMaterial =>
  new ShaderMaterial({
    vertexShader: "void main() { gl_Position = vec4(position.xy, 0.0, 1.0); }",
    fragmentShader: `${COMMON}${main}`,
    blending: NoBlending,
    depthTest: false,
    depthWrite: false,
  });

const COMMON = `
  uniform sampler2D picture, colors, shapes, light;
  uniform vec2 last;
  uniform int reach;
  // How large it is one metre before the eye.
  uniform float pixel;
  vec4 at(sampler2D image, ivec2 place) {
    return texelFetch(image, clamp(place, ivec2(0), ivec2(last)), 0);
  }
  float brightness(vec3 color) { return dot(color, vec3(0.2126, 0.7152, 0.0722)); }
  vec3 pointAt(ivec2 place, float depth) { return depth * vec3((vec2(place) - 0.5 * last) * pixel, -1.0); }
  // How far another pixel shows something off the plane that this one shows; 1 is as far as the eye tells.
  float offPlane(ivec2 here, vec4 shape, ivec2 there, float depth) {
    if (shape.a == 0.0 || depth == 0.0) return shape.a == depth ? 0.0 : 100.0;
    return abs(dot(shape.xyz, pointAt(there, depth) - pointAt(here, shape.a))) / (0.005 * shape.a);
  }
  // Black things show hardly more than what they mirror.
  vec3 colorAt(ivec2 place) { return max(at(colors, place).rgb, 0.04); }
`;

/** A pixel that isn't a number takes its neighbour's light. */
const TAKE_COLORS_OUT = `
  bool isKnown(ivec2 place) { return all(lessThan(at(picture, place).rgb, vec3(1e4))); }
  void main() {
    ivec2 here = ivec2(gl_FragCoord.xy);
    ivec2 place = isKnown(here) ? here : here + ivec2(here.x > 0 ? -1 : 1, 0);
    vec3 own = isKnown(place) ? min(at(picture, place).rgb / colorAt(place), 1e4) : vec3(0.0);
    gl_FragColor = vec4(own, brightness(own));
  }`;

/**
 * A pixel that is brighter or darker than all its neighbours was hit by a stray ray, or has nothing of its kind around it
 * that could have smoothed it.
 */
const REMOVE_SPECKS = `
  void main() {
    ivec2 here = ivec2(gl_FragCoord.xy);
    // The two darkest and the two brightest.
    vec2 dark = vec2(1e5);
    vec2 bright = vec2(0.0);
    for (int y = -1; y <= 1; y++) for (int x = -1; x <= 1; x++) {
      if (x == 0 && y == 0) continue;
      float near = brightness(at(light, here + ivec2(x, y)).rgb);
      dark = vec2(min(dark.x, near), min(dark.y, max(dark.x, near)));
      bright = vec2(max(bright.x, near), max(bright.y, min(bright.x, near)));
    }
    vec3 own = at(light, here).rgb;
    float level = clamp(brightness(own), dark.y, bright.y);
    gl_FragColor = vec4(own * level / max(brightness(own), 1e-4), level);
  }`;

/** What is left where slopes and straight edges cancel out; -1 where surfaces meet, which tells nothing. */
const FIND_GRAIN = `
  void main() {
    ivec2 here = ivec2(gl_FragCoord.xy);
    vec4 shape = at(shapes, here);
    float grain = 0.0;
    bool isWhole = true;
    for (int y = -1; y <= 1; y++) for (int x = -1; x <= 1; x++) {
      float share = (x == 0 ? 2.0 : -1.0) * (y == 0 ? 2.0 : -1.0);
      grain += share * at(light, here + ivec2(x, y)).a;
      vec4 near = at(shapes, here + ivec2(x, y));
      if (distance(shape.xyz, near.xyz) > 0.3 || offPlane(here, shape, here + ivec2(x, y), near.a) > 2.0) isWhole = false;
    }
    gl_FragColor = vec4(at(light, here).rgb, isWhole ? sqrt(abs(grain)) : -1.0);
  }`;

/** The variance of the light. The mean of square roots heeds the many small differences, not the few at edges. */
const MEASURE_NOISE = `
  void main() {
    ivec2 here = ivec2(gl_FragCoord.xy);
    float sum = 0.0;
    float count = 0.0;
    for (int y = -3; y <= 3; y++) for (int x = -3; x <= 3; x++) {
      float grain = at(light, here + ivec2(x, y)).a;
      if (grain < 0.0) continue;
      sum += grain;
      count++;
    }
    // Of normal noise, which the nine pixels before it have made six times as strong.
    float deviation = pow(sum / max(count, 1.0) / 0.822, 2.0) / 6.0;
    gl_FragColor = vec4(at(light, here).rgb, deviation * deviation);
  }`;

const SPREAD = `
  void main() {
    ivec2 here = ivec2(gl_FragCoord.xy);
    vec4 own = at(light, here);
    vec4 shape = at(shapes, here);
    float level = brightness(own.rgb);
    // The first look around also takes in single pixels that stand out.
    float tolerance = 1.0 / ((reach == 1 ? 80.0 : 24.0) * own.a + 1e-7);
    vec4 sum = vec4(0.0);
    float weights = 0.0;
    for (int y = -2; y <= 2; y++) for (int x = -2; x <= 2; x++) {
      ivec2 place = here + reach * ivec2(x, y);
      vec4 near = at(light, place);
      vec4 nearShape = at(shapes, place);
      float weight = exp2(-float(abs(x) + abs(y)));
      // The sky has no direction.
      if (shape.a > 0.0) weight *= pow(max(dot(shape.xyz, nearShape.xyz), 0.0), 64.0);
      weight *= exp(-offPlane(here, shape, place, nearShape.a));
      // A pixel on the edge of two colours has light of its own.
      vec3 tint = colorAt(here) - colorAt(place);
      weight *= exp(-30.0 * dot(tint, tint));
      float difference = level - brightness(near.rgb);
      weight *= exp(-difference * difference * tolerance);
      if (x == 0 && y == 0) weight = 1.0;
      sum += vec4(near.rgb, near.a * weight) * weight;
      weights += weight;
    }
    // Neighbours have heard of each other, so they know less than as many strangers.
    gl_FragColor = vec4(sum.rgb / weights, min(own.a, 2.0 * sum.a / (weights * weights)));
  }`;

const LAY_COLORS_OVER = `
  void main() {
    ivec2 here = ivec2(gl_FragCoord.xy);
    gl_FragColor = vec4(at(light, here).rgb * colorAt(here), at(picture, here).a);
  }`;
