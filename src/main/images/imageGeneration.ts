/*
 * Makes pictures through the account's OpenAI route and turns refusals into sentences for the
 * user. A request is first shaped into a prompt with numbered images, sent as JSON, and sent once
 * more as a form if the route refuses the JSON fields. The answer's charge is reported before its
 * picture is looked for, and the picture is then taken inline or fetched from an address. Finished
 * images are counted in a map that lives as long as the opened engine, until it is reset.
 */
import { randomUUID } from "node:crypto";
import type { GeneratedImage, ImageGenerateRequest } from "../../shared/ai/images";
import type { TestResult } from "../../shared/channels/records";
import { isRecord } from "../../shared/isRecord";
import { type Account, NOT_CONNECTED_MESSAGE } from "../account/account";
import { recordIn } from "../account/backendClient";
import { exchange, type Received } from "../ai/transport";
import { insufficientCreditsMessage } from "../errors/accountErrors";
import { withConnectionSentence } from "../errors/describeError";
import { reencodeImage } from "../imageFiles/reencodeImage";
import type { Settings } from "../settings/settings";
import { guide, type InputImage } from "./imageGuidance";
import { getImageSettings } from "./imageSettings";
import { fetchImage } from "./webFetch";

/**
 * Ten minutes for making an image; the connection test gets one.
 */
const IMAGE_TIMEOUT_MS = 600_000;
const TEST_TIMEOUT_MS = 60_000;
const NO_IMAGE = "Η OpenAI δεν επέστρεψε εικόνα.";

export interface ImageEngine {
  generateImage(request: ImageGenerateRequest): Promise<GeneratedImage>;
  /** Rejects only before the terms are accepted. */
  openaiTest(): Promise<TestResult>;
  /** "<quality>:<size>" → images made in this run. */
  imageUsage(): Record<string, number>;
  resetImageUsage(): void;
}

export function openImageEngine(settings: Settings, account: Account): ImageEngine {
  const usage = new Map<string, number>();

  return {
    async generateImage(request) {
      const { base, headers } = account.openaiRoute();
      const { openaiModel, openaiQuality: quality } = getImageSettings(settings, account);
      // With `||` an empty model name in the request also falls back to the one in the settings.
      const model = request.settings?.model || openaiModel;
      const size = openaiSize(request.width, request.height);
      const { images, prompt } = guide(request);
      const fields = { model, prompt, size, quality };

      const send = ({ type, body }: Form): Promise<Received> =>
        withConnectionSentence(
          exchange(`${base}/v1/images/edits`, {
            method: "POST",
            headers: { ...headers, "Content-Type": type },
            body,
            timeout: IMAGE_TIMEOUT_MS,
          }),
        );
      let reply = await send(asJson(fields, images));
      // A 400 that speaks of the image fields means the JSON form wasn't understood, so the same
      // fields and images go out once as a form. Another 400 isn't retried. The second reply
      // replaces the first, and the checks below judge that one.
      if (reply.status === 400 && /images|image_url|unknown parameter/i.test(reply.bytes.toString())) {
        reply = await send(asForm(fields, images));
      }
      if (!reply.ok) throw new Error(describeHttp(reply.status, reply.bytes.toString()));

      const answer = recordIn({ text: reply.bytes.toString() });
      // Stands before the search for a picture, because an answer without one can still have been
      // charged; pngAt throws in that case and nothing after it runs.
      account.reportCharge(answer.tirva_billing);
      const [made] = Array.isArray(answer.data) ? answer.data : [];
      // An empty b64_json counts as missing, so the address gets its turn.
      const isInline = typeof made?.b64_json === "string" && made.b64_json !== "";
      const image: string = isInline ? made.b64_json : await pngAt(made?.url);
      // Reached only with a picture in hand, so failed calls aren't counted. A second medium
      // landscape image turns "medium:1536x1024" from 1 into 2.
      usage.set(`${quality}:${size}`, (usage.get(`${quality}:${size}`) ?? 0) + 1);
      const info = `OpenAI ${model} · ${size} · ${quality}${request.refine ? " · refine" : ""}`;
      return { image, info: isInline ? info : `model ${model}` };
    },

    async openaiTest() {
      if (!account.accountToken()) return { ok: false, message: NOT_CONNECTED_MESSAGE };
      // Outside the try on purpose of the contract: what openaiRoute throws rejects the call and
      // isn't told as a lost connection.
      const { base, headers } = account.openaiRoute();
      try {
        const reply = await exchange(`${base}/v1/models`, { headers, timeout: TEST_TIMEOUT_MS });
        const text = reply.bytes.toString();
        if (!reply.ok) return { ok: false, message: describeHttp(reply.status, text) };
        const { data } = recordIn({ text });
        // An entry without an id becomes the text "undefined", which the image filter then drops.
        const ids = (Array.isArray(data) ? data : []).map((model) => String(model?.id));
        const models = ids.filter((id) => /image/i.test(id));
        // The sentence names eight models at most, while `models` carries all that were found.
        // With none found the empty string gives way to the note above the return.
        const listed = models.slice(0, 8).join(", ");
        const none = "(δεν εμφανίστηκαν στη λίστα· θα χρησιμοποιηθεί το προεπιλεγμένο)";
        return { ok: true, message: `Μηχανή εικόνας ΟΚ (μέσω Trelvix) — μοντέλα: ${listed || none}`, models };
      } catch (error) {
        const reason = (error as Error).message;
        return { ok: false, message: `Δεν υπάρχει σύνδεση με τον server του Trelvix: ${reason}` };
      }
    },

    // Builds a new object at each call, so a caller that changes it leaves the count alone.
    imageUsage: () => Object.fromEntries(usage),
    resetImageUsage: () => usage.clear(),
  };
}

/** The model makes three sizes: the one whose shape is nearest. */
export function openaiSize(width: number, height: number): string {
  // 1100 × 1000 gives 1.1 and stays square, as does a ratio of exactly 1.2; 768 × 1024 gives 0.75
  // and becomes portrait.
  const ratio = width / height;
  if (ratio > 1.2) return "1536x1024";
  return ratio < 0.83 ? "1024x1536" : "1024x1024";
}

interface Form {
  type: string;
  body: Buffer;
}

type CallFields = Readonly<Record<"model" | "prompt" | "size" | "quality", string>>;

function asJson(fields: CallFields, images: readonly InputImage[]): Form {
  const urls = images.map(({ base64, mediaType }) => ({ image_url: `data:${mediaType};base64,${base64}` }));
  const body = { ...fields, images: urls, output_format: "png", n: 1 };
  return { type: "application/json", body: Buffer.from(JSON.stringify(body)) };
}

/** For a route that doesn't know pictures in JSON yet. */
function asForm(fields: CallFields, images: readonly InputImage[]): Form {
  // A fresh random boundary for each form, so that it won't turn up inside a picture's bytes and
  // cut the part short.
  const boundary = `tirva-${randomUUID()}`;
  // The headers of a part must end with an empty line. Without a type the second buffer is that
  // empty line alone; with one it holds the type's header and the empty line.
  const part = (disposition: string, content: string | Buffer, type?: string) => [
    Buffer.from(`--${boundary}\r\nContent-Disposition: form-data; ${disposition}\r\n`),
    Buffer.from(type ? `Content-Type: ${type}\r\n\r\n` : "\r\n"),
    typeof content === "string" ? Buffer.from(content) : content,
    Buffer.from("\r\n"),
  ];
  const parts = [
    ...Object.entries(fields).flatMap(([name, value]) => part(`name="${name}"`, value)),
    ...images.flatMap(({ base64, mediaType }, index) => {
      const file = `input${index}.${mediaType === "image/png" ? "png" : "jpg"}`;
      // The pictures go as raw bytes here, not as base64, and share one field name whose brackets
      // mark a list.
      return part(`name="image[]"; filename="${file}"`, Buffer.from(base64, "base64"), mediaType);
    }),
    Buffer.from(`--${boundary}--\r\n`),
  ];
  return { type: `multipart/form-data; boundary=${boundary}`, body: Buffer.concat(parts) };
}

/** Some answers only say where the picture is. The account's token isn't for that address. */
async function pngAt(address: unknown): Promise<string> {
  // An address that isn't a text gives false and a failed fetch gives null; both end in the "no
  // image" error below.
  const bytes = typeof address === "string" && (await fetchImage(address).catch(() => null));
  // Later calls send it on as PNG.
  const png =
    bytes && (isPng(bytes) ? bytes : await reencodeImage(bytes, { maxSide: Number.POSITIVE_INFINITY }, "png"));
  if (!png) throw new Error(NO_IMAGE);
  return Buffer.from(png).toString("base64");
}

/**
 * latin1 keeps one character per byte, so 0x89 can be compared; as UTF-8 it would be replaced.
 * Fewer than eight bytes never match.
 */
const isPng = (bytes: Buffer): boolean => bytes.subarray(0, 8).toString("latin1") === "\x89PNG\r\n\x1a\n";

/** The user's sentence for a refusal; `text` is its body. */
export function describeHttp(status: number, text: string): string {
  // Stays null when the body isn't JSON, such as a login page. The sentence then quotes the first
  // 400 characters of the raw text.
  let body: unknown = null;
  try {
    body = JSON.parse(text);
  } catch {}
  const error = isRecord(body) ? body.error : null;
  const said = isRecord(error) && typeof error.message === "string" ? error.message : text.slice(0, 400);
  if (status === 401) return "Η σύνδεση με το Trelvix έληξε — συνδέσου ξανά από τις Ρυθμίσεις.";
  if (status === 402) {
    // With the code for missing credits the whole error record is handed on, so its other fields
    // can be used; otherwise there is just the text.
    return insufficientCreditsMessage(isRecord(error) && error.code === "insufficient_credits" ? error : said);
  }
  if (status === 429) return `Προσωρινό όριο στη μηχανή εικόνας (429) — δοκίμασε ξανά σε λίγο: ${said}`;
  return `Μηχανή εικόνας (OpenAI μέσω Trelvix) ${status}: ${said}`;
}
