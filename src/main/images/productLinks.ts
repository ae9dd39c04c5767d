/*
 * Makes a preview of a web address: title, description and one picture as a JPEG data URL. The
 * content type of the reply decides the path. A picture is converted as it is; anything else is
 * decoded as text and searched for its tags, from which the title, the description and the address
 * of a second download come. Fields with nothing to say are left out of the result.
 */
import type { LinkPreview } from "../../shared/ai/images";
import { decoderOf, decodeTextBuffer } from "../../shared/text/decode";
import { toJpegDataUrl } from "../imageFiles/reencodeImage";
import { decodeEntities, meta, type Tag, tagsIn } from "./htmlMeta";
import { fetchImage, fetchWithTimeout, MAX_IMAGE_BYTES, readBytes } from "./webFetch";

const MAX_PAGE_CHARS = 1_500_000;
/** A character takes three bytes at most. */
const MAX_PAGE_BYTES = 3 * MAX_PAGE_CHARS;
/** Its beginning, where a page says how it is written. */
const HEAD_BYTES = 4096;

/** What a product page says and shows; of a link to a picture the picture itself. */
export async function fetchReferenceLink(address: string): Promise<LinkPreview> {
  const typed = address.trim();
  const sent = /^https?:\/\//i.test(typed) ? typed : `https://${typed}`;
  if (!URL.canParse(sent)) throw new Error(`Η διεύθυνση δεν είναι έγκυρη: ${typed}`);
  const reply = await fetchWithTimeout(sent);
  if (!reply.ok) {
    // The body of a refused reply isn't read, so it is cancelled to let go of the connection.
    await reply.body?.cancel();
    throw new Error(`Η σελίδα απάντησε ${reply.status}.`);
  }
  // The address after redirects; the page's relative picture addresses are resolved against it.
  const finalUrl = reply.url || sent;
  const type = reply.headers.get("content-type") ?? "";
  if (/^image\//i.test(type)) {
    const { bytes, isWhole } = await readBytes(reply, MAX_IMAGE_BYTES);
    const dataUrl = isWhole && (await toJpegDataUrl(bytes));
    return { title: new URL(finalUrl).pathname.split("/").pop(), ...(dataUrl && { dataUrl }), finalUrl };
  }

  const { bytes } = await readBytes(reply, MAX_PAGE_BYTES);
  const html = pageText(bytes, type).slice(0, MAX_PAGE_CHARS);
  const tags = tagsIn(html, ["meta", "title", "img"]);
  const title = meta(tags, ["og:title", "twitter:title"]) ?? titleOf(html, tags);
  const description = meta(tags, ["og:description", "description", "twitter:description"]);
  // A picture that fails to load costs only the picture, not the title and description.
  const dataUrl = await pictureOf(tags, finalUrl).catch(() => null);
  return { ...(title && { title }), ...(description && { description }), ...(dataUrl && { dataUrl }), finalUrl };
}

function pageText(bytes: Buffer, type: string): string {
  const declared = /charset\s*=\s*["']?([\w-]+)/i;
  // The header counts before the page's own beginning. Latin-1 gives each byte a character, so an
  // ASCII declaration can be found before the encoding is known.
  const [, charset] = declared.exec(type) ?? declared.exec(bytes.toString("latin1", 0, HEAD_BYTES)) ?? [];
  return ((charset && decoderOf(charset)) || decodeTextBuffer)(bytes);
}

function titleOf(html: string, tags: readonly Tag[]): string {
  const title = tags.find(({ name }) => name === "title");
  if (!title) return "";
  const start = html.indexOf(">", title.end) + 1;
  // Without a closing tag `indexOf` gives -1, which `slice` would count from the end of the page;
  // `Math.max` makes the title empty instead.
  return decodeEntities(html.slice(start, Math.max(start, html.indexOf("</", start))).trim());
}

async function pictureOf(tags: readonly Tag[], page: string): Promise<string | null> {
  const named = meta(tags, ["og:image", "og:image:secure_url", "twitter:image", "twitter:image:src"]);
  const address = named ?? likeliestPicture(tags);
  if (!address) return null;
  const bytes = await fetchImage(new URL(address, page).href, { Referer: page });
  return bytes && toJpegDataUrl(bytes);
}

const NO_PRODUCT = /\.svg|logo|icon|sprite|pixel|tracking/i;
const PRODUCT = /product|gallery|hero|main|zoom/i;

/** The largest, where a tag that speaks of the product counts for more. */
function likeliestPicture(tags: readonly Tag[]): string | undefined {
  let best: { address: string; score: number } | undefined;
  for (const { name, text, attributes } of tags) {
    const address = name === "img" && decodeEntities(attributes.get("src") ?? "");
    if (!address || NO_PRODUCT.test(address)) continue;
    // Takes the first digits, so "800px" counts as 800; a missing size counts as 0.
    const side = (which: string) => Number(/\d+/.exec(attributes.get(which) ?? "")?.[0] ?? 0);
    // The bonus equals a picture of 20 × 20. It decides among tags without sizes, while a plain
    // 300 × 300 (90,000) still beats a gallery picture of 200 × 200 (40,400).
    const score = side("width") * side("height") + (PRODUCT.test(text) ? 400 : 0);
    // On equal scores the earlier tag stays.
    if (!best || score > best.score) best = { address, score };
  }
  return best?.address;
}
