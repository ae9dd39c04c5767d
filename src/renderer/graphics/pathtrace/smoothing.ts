import {
  FloatType,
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
import type { BuiltScene } from "../scene/types";
import { SurfaceGuides } from "./surfaceGuides";

/** Each pass looks twice as far around as the one before it: together some 30 pixels. */
const PASSES = 4;

/**
 * Takes the grain out of traced pictures. Light changes slowly over a surface, its colours don't: they are taken out,
 * the light is spread over what belongs together, as far as its noise asks for, and the colours are laid over it again.
 * So textures and edges stay sharp. It keeps its shaders: a film needs them for each frame.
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
    const options = { type: FloatType, minFilter: NearestFilter, magFilter: NearestFilter, depthBuffer: false };
    let [light, next] = [0, 1].map(() => new WebGLRenderTarget(width, height, options));
    const sources = { picture, colors: guides.colors.texture, shapes: guides.shapes.texture };
    const pass = (main: string, step = 1) => {
      this.draw(next, main, { ...sources, light: light.texture }, step);
      [light, next] = [next, light];
    };
    try {
      pass(TAKE_COLORS_OUT);
      pass(FIND_GRAIN);
      pass(MEASURE_NOISE);
      for (let i = 0; i < PASSES; i++) pass(SPREAD, 2 ** i);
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

  private draw(target: WebGLRenderTarget, main: string, textures: Record<string, Texture>, reach: number): void {
    const { renderer, passes } = this;
    const quad = passes.get(main) ?? new FullScreenQuad(passMaterial(main));
    passes.set(main, quad);
    const { uniforms } = quad.material as ShaderMaterial;
    const last = new Vector2(target.width - 1, target.height - 1);
    for (const [name, value] of Object.entries({ ...textures, last, reach })) uniforms[name].value = value;
    const before = renderer.getRenderTarget();
    renderer.setRenderTarget(target);
    quad.render(renderer);
    renderer.setRenderTarget(before);
  }
}

const passMaterial = (main: string): ShaderMaterial =>
  new ShaderMaterial({
    uniforms: Object.fromEntries(UNIFORMS.map((name) => [name, { value: null }])),
    vertexShader: "void main() { gl_Position = vec4(position.xy, 0.0, 1.0); }",
    fragmentShader: `${COMMON}${main}`,
    blending: NoBlending,
    depthTest: false,
    depthWrite: false,
  });

const UNIFORMS = ["picture", "colors", "shapes", "light", "last", "reach"];

const COMMON = `
  uniform sampler2D picture, colors, shapes, light;
  uniform vec2 last;
  uniform int reach;
  vec4 at(sampler2D image, ivec2 place) {
    return texelFetch(image, clamp(place, ivec2(0), ivec2(last)), 0);
  }
  float brightness(vec3 color) { return dot(color, vec3(0.2126, 0.7152, 0.0722)); }
  // A surface that runs away from the eye is deeper at each pixel.
  float slopeOf(vec4 shape) { return 0.02 * shape.a / max(abs(shape.z), 0.01); }
  // Black things show hardly more than what they mirror.
  vec3 colorAt(ivec2 place) { return max(at(colors, place).rgb, 0.04); }
`;

/** A pixel that outshines all its neighbours was hit by a stray ray. One that isn't a number takes theirs. */
const TAKE_COLORS_OUT = `
  bool isKnown(vec3 color) { return all(lessThan(color, vec3(1e5))); }
  vec3 lightAt(ivec2 place) {
    vec3 color = at(picture, place).rgb;
    return isKnown(color) ? color / colorAt(place) : vec3(0.0);
  }
  void main() {
    ivec2 here = ivec2(gl_FragCoord.xy);
    vec3 own = isKnown(at(picture, here).rgb) ? lightAt(here) : lightAt(here + ivec2(here.x > 0 ? -1 : 1, 0));
    float brightest = 0.0;
    float second = 0.0;
    for (int y = -1; y <= 1; y++) for (int x = -1; x <= 1; x++) {
      if (x == 0 && y == 0) continue;
      float near = brightness(lightAt(here + ivec2(x, y)));
      second = max(second, min(near, brightest));
      brightest = max(brightest, near);
    }
    own *= min(1.0, second / max(brightness(own), 1e-5));
    gl_FragColor = vec4(own, brightness(own));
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
      if (distance(shape.xyz, near.xyz) > 0.3 || abs(shape.a - near.a) > 2.0 * slopeOf(shape)) isWhole = false;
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
    float tolerance = 1.0 / ((reach == 1 ? 40.0 : 12.0) * own.a + 1e-7);
    vec4 sum = vec4(0.0);
    float weights = 0.0;
    for (int y = -2; y <= 2; y++) for (int x = -2; x <= 2; x++) {
      ivec2 place = here + reach * ivec2(x, y);
      vec4 near = at(light, place);
      vec4 nearShape = at(shapes, place);
      float weight = exp2(-float(abs(x) + abs(y)));
      // The sky has no direction.
      if (shape.a > 0.0) weight *= pow(max(dot(shape.xyz, nearShape.xyz), 0.0), 64.0);
      float slope = slopeOf(shape) * float(reach) * length(vec2(x, y)) + 1e-4;
      weight *= exp(-abs(shape.a - nearShape.a) / slope);
      // A pixel on the edge of two colours has light of its own.
      vec3 tint = colorAt(here) - colorAt(place);
      weight *= exp(-10.0 * dot(tint, tint));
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
