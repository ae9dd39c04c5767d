/** USD per million tokens. */
export interface ClaudePrice {
  input: number;
  output: number;
  /** Without them a cached token costs as an input token, and caching one a quarter more. */
  cacheRead?: number;
  cacheWrite?: number;
  /** Of a call whose whole prompt is larger than `above` tokens. */
  long?: { above: number; input: number; output: number };
}

type ByQuality = Record<"low" | "medium" | "high" | "auto", number>;

export interface ImagePrice {
  /** USD per million tokens. */
  textInput: number;
  imageInput: number;
  output: number;
  /** USD. */
  perImage: ByQuality;
  /** Tokens of one image. */
  outputTokens: ByQuality;
}

/** What estimates are made with. The tables' keys are beginnings of model names. */
export interface BillingPricing {
  claude: Readonly<Record<string, ClaudePrice>>;
  image: Readonly<Record<string, ImagePrice>>;
  fallbackClaude: ClaudePrice;
  fallbackImage: ImagePrice;
  usdToEur: number;
}

/** Tokens of one call, as the service reports them. */
export interface TokenUsage {
  input_tokens?: number;
  output_tokens?: number;
  cache_read_input_tokens?: number;
  cache_creation_input_tokens?: number;
}

const GPT_IMAGE_2: ImagePrice = {
  textInput: 5,
  imageInput: 8,
  output: 30,
  perImage: { low: 0.06, medium: 0.06, high: 0.15, auto: 0.15 },
  outputTokens: { low: 350, medium: 350, high: 1400, auto: 1400 },
};

const GPT_IMAGE: ImagePrice = {
  textInput: 5,
  imageInput: 10,
  output: 40,
  perImage: { low: 0.02, medium: 0.07, high: 0.25, auto: 0.25 },
  outputTokens: { low: 272, medium: 1056, high: 4160, auto: 4160 },
};

/** Counts until the account brings a table of its own. */
export const DEFAULT_BILLING_PRICING: BillingPricing = {
  claude: {
    "claude-opus-5-5": { input: 4, output: 20, cacheRead: 0.2, cacheWrite: 5 },
    "claude-sonnet-5-5": { input: 2, output: 10, cacheRead: 0.1, cacheWrite: 2.5 },
    "claude-haiku-5-5": {
      input: 0.1,
      output: 0.5,
      cacheRead: 0.01,
      cacheWrite: 0.125,
      long: { above: 100_000, input: 0.5, output: 2.5 },
    },
    "claude-opus": { input: 5, output: 25, cacheRead: 0.5, cacheWrite: 6.25 },
    "claude-sonnet": { input: 3, output: 15, cacheRead: 0.3, cacheWrite: 3.75 },
    "claude-haiku": { input: 1, output: 5, cacheRead: 0.1, cacheWrite: 1.25 },
  },
  image: {
    "gpt-image-2.5": GPT_IMAGE_2,
    "gpt-image-2.6": GPT_IMAGE_2,
    "gpt-image": GPT_IMAGE,
    "dall-e": { ...GPT_IMAGE, perImage: { low: 0.04, medium: 0.08, high: 0.12, auto: 0.12 } },
  },
  fallbackClaude: { input: 10, output: 50, cacheRead: 1, cacheWrite: 12.5 },
  fallbackImage: GPT_IMAGE,
  usdToEur: 1,
};

export const claudePrice = (pricing: BillingPricing, model: string): ClaudePrice =>
  longestPrefix(pricing.claude, model) ?? pricing.fallbackClaude;

export const imagePrice = (pricing: BillingPricing, model: string): ImagePrice =>
  longestPrefix(pricing.image, model) ?? pricing.fallbackImage;

/** The row whose key says most of the model's name. */
export function longestPrefix<Row>(table: Readonly<Record<string, Row>>, model: string): Row | undefined {
  let best = "";
  for (const key of Object.keys(table)) {
    if (key.length > best.length && model.startsWith(key)) best = key;
  }
  return best ? table[best] : undefined;
}

export function claudeCostUsd(pricing: BillingPricing, model: string, usage: TokenUsage): number {
  const price = claudePrice(pricing, model);
  const input = atLeastNone(usage.input_tokens);
  const cacheRead = atLeastNone(usage.cache_read_input_tokens);
  const cacheWrite = atLeastNone(usage.cache_creation_input_tokens);
  const { long } = price;
  const tier = long && input + cacheRead + cacheWrite > long.above ? long : price;
  // Cached tokens get dearer with the others.
  const rise = tier.input / price.input;
  const usd =
    input * tier.input +
    atLeastNone(usage.output_tokens) * tier.output +
    cacheRead * (price.cacheRead ?? price.input) * rise +
    cacheWrite * (price.cacheWrite ?? price.input * 1.25) * rise;
  return usd / 1e6;
}

const TOKENS_PER_INPUT_IMAGE = 1500;
const CHARS_PER_TOKEN = 3;

export function estimateImageUsd(
  pricing: BillingPricing,
  model: string,
  quality: string,
  inputImages: number,
  promptChars = 1200,
): number {
  const price = imagePrice(pricing, model);
  const made = Object.hasOwn(price.outputTokens, quality) ? (quality as keyof ByQuality) : "medium";
  const usd =
    price.outputTokens[made] * price.output +
    inputImages * TOKENS_PER_INPUT_IMAGE * price.imageInput +
    Math.ceil(promptChars / CHARS_PER_TOKEN) * price.textInput;
  return usd / 1e6;
}

const atLeastNone = (count = 0): number => Math.max(0, count);
