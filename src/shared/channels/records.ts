import type { SnapshotMeta } from "../project/snapshot";

export type { SnapshotMeta };

/** A drawing as DXF text; `note` tells how a DWG was read. */
export interface DrawingFile {
  path: string;
  name: string;
  text: string;
  note?: string;
}

/** A 3D model file: `data` (base64) for GLB, else `text`. */
export interface ModelFile {
  path: string;
  name: string;
  /** In small letters. */
  ext: string;
  data?: string;
  text?: string;
  /** The material library of an OBJ. */
  mtl?: string;
}

/** A 3D model file as the user chose or dropped it. Whoever reads it does so beside the window: some hold 300 MB. */
export interface OpenedModel {
  name: string;
  /** In small letters. */
  ext: string;
  content: Blob;
  /** The material library of an OBJ. */
  mtl?: string;
}

export interface TextFile {
  path: string;
  name: string;
  text: string;
}

export interface FileFilter {
  name: string;
  extensions: readonly string[];
}

export type Preferences = Record<string, string>;

export interface TermsStatus {
  version: string;
  accepted: boolean;
  acceptedVersion: string | null;
  acceptedAt: string | null;
}

export interface CreditsSummary {
  balance?: number;
  purchased?: number;
  charged?: number;
  /** For calls that are still running. */
  held?: number;
  expiresAt?: string;
  history?: CreditsEntry[];
}

export interface CreditsEntry {
  at: string;
  /** Negative for a charge. */
  credits: number;
  /** "purchase", "charge", "refund", "bonus" or a word of the backend's own. */
  type: string;
  note?: string;
}

export interface AccountStatus {
  connected: boolean;
  email?: string;
  plan?: string;
  active?: boolean;
  periodEnd?: string;
  quota?: unknown;
  credits?: CreditsSummary;
  pricing?: unknown;
  features?: unknown;
  maxTokensCap?: number;
  message: string;
  offline?: boolean;
}

/** Credits that one call cost, and what is left. */
export interface ChargeEvent {
  charged: number;
  balance: number;
}

export type Engine = "webgl" | "webgpu";

export interface ClaudeSettings {
  model: string;
  interpretModel: string;
  hasKey: boolean;
  keyHint: string;
  engine: Engine;
  account: AccountStatus;
}

export interface TestResult {
  ok: boolean;
  message: string;
  models?: string[];
}

export interface PriceTable {
  /** USD per million tokens, by the beginning of the model's name. */
  tokens: Record<string, { input: number; output: number }>;
  /** USD per image, by quality. */
  openaiImage: Record<string, number>;
}

export interface UsageTotals {
  calls: number;
  byModel: Record<string, { input: number; output: number; calls: number }>;
  images: { openai: Record<string, number> };
  estimatedUsd: number;
  pricing: PriceTable;
}

export interface HdriFile {
  path: string;
  name: string;
  /** Base64. */
  data: string;
}
