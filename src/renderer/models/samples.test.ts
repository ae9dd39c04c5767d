/*
 * Runs the real import over a folder of model files that the environment names, and judges the
 * result by text alone. For each file it keeps either the summary of the import or the message of
 * its failure, so one broken file ends neither the run nor the check of the others.
 */
import { readdirSync, readFileSync } from "node:fs";
import { basename, extname, join } from "node:path";
import { expect, it, vi } from "vitest";
import { defaultParams } from "../../shared/bim/params";
import { messageOf } from "../../shared/text/messageOf";
import { importModelFile } from "./importModelFile";
import { modelSource } from "./modelSource";

const folder = process.env.SAMPLE_MODELS ?? "";

// The engine's reader of embedded buffers wants it; Node has none.
vi.stubGlobal("ProgressEvent", class extends Event {});

async function outcomeOf(path: string): Promise<string> {
  const [name, ext] = [basename(path), extname(path).slice(1).toLowerCase()];
  try {
    const file = await modelSource({ name, ext, content: new Blob([readFileSync(path)]) });
    const { summary, bim } = await importModelFile(file, defaultParams());
    // One infinite or NaN corner gives this English text, which has no three Greek letters in a
    // row and so fails the check for Greek below.
    return [...bim.bbox3.min, ...bim.bbox3.max].every(Number.isFinite) ? summary : "lies nowhere";
  } catch (error) {
    return messageOf(error);
  }
}

it.skipIf(!folder)(
  "reads sound and broken models, or says in Greek why not (skipped without SAMPLE_MODELS)",
  async () => {
    const files = readdirSync(folder, { recursive: true, encoding: "utf8" }).filter((path) =>
      /\.(obj|glb|gltf)$/i.test(path),
    );
    const outcomes = await Promise.all(files.map(async (path) => [path, await outcomeOf(join(folder, path))] as const));
    // At least 21 files must yield a summary with a triangle count.
    expect(outcomes.filter(([, text]) => /meshes, \d+ τρίγωνα/.test(text)).length).toBeGreaterThan(20);
    expect(outcomes.filter(([, text]) => !/[α-ω]{3}/.test(text))).toEqual([]);
    // A house on its plot, whose rafters make smaller rooms than its walls.
    expect(new Map(outcomes).get(join("OBJ", "regr01.obj"))).toMatch(/8\.8 × 9\.8 × .* [23] χώροι/);
  },
);
