import { readPlain } from "../files/readPlain";
import { stampOf } from "./jsonFile";

const known = new Map<string, { stamp: string; address: string | undefined }>();

/**
 * The small picture of a file as a data URL, made once for each state of the file; none when it can't be made.
 * Lists of thousands are asked for whenever a dialog opens.
 */
export async function previewOf(
  path: string,
  make: (bytes: Uint8Array) => Promise<Uint8Array | null> = async (bytes) => bytes,
): Promise<string | undefined> {
  const stamp = await stampOf(path);
  if (stamp === null) return undefined;
  const last = known.get(path);
  if (last?.stamp === stamp) return last.address;
  const jpeg = await readPlain(path)
    .then(make)
    .catch(() => null);
  const address = jpeg?.length ? `data:image/jpeg;base64,${Buffer.from(jpeg).toString("base64")}` : undefined;
  known.set(path, { stamp, address });
  return address;
}
