import { pngOrJpegSize } from "../imageFiles/imageSize";
import { reencodeImage } from "../imageFiles/reencodeImage";
import type { Block, MediaBlock, MessagesRequest } from "./messages";

/** Characters of base64. The service takes 32 MB a request and, by route, 5 or 10 MB an image. */
const MAX_IMAGE = 5_000_000;
const MAX_IN_ALL = 30_000_000;
/** Pixels. The models see no more, and among many images the service takes no more than the smaller side. */
const MAX_SIDE = 2576;
const MAX_SIDE_OF_MANY = 2000;
const MANY = 20;
const JPEG_QUALITY = 90;
/** A picture's size stands in its head, but photographs may carry a preview before it. */
const HEAD_CHARS = 400_000;

/** The same request with those images made smaller that the service would refuse. Everything else goes out untouched. */
export async function withinLimits(request: MessagesRequest): Promise<MessagesRequest> {
  const media = request.messages.flatMap(({ content }) => (typeof content === "string" ? [] : content)).filter(isMedia);
  const images = media.filter(({ type }) => type === "image");
  const isMany = images.length > MANY;
  const maxSide = isMany ? MAX_SIDE_OF_MANY : MAX_SIDE;

  const smaller = new Map<Block, MediaBlock>();
  let total = media.reduce((sum, { source }) => sum + source.data.length, 0);
  const shrink = async (image: MediaBlock) => {
    const made = await asJpeg(image, maxSide);
    if (!made) return;
    smaller.set(image, made);
    total += made.source.data.length - image.source.data.length;
  };

  for (const image of images) {
    if (image.source.data.length > MAX_IMAGE || (isMany && longerSide(image) > MAX_SIDE_OF_MANY)) await shrink(image);
  }
  const pngs = images.filter((image) => image.source.media_type === "image/png" && !smaller.has(image));
  for (const png of pngs.sort((a, b) => b.source.data.length - a.source.data.length)) {
    if (total > MAX_IN_ALL) await shrink(png);
  }
  if (smaller.size === 0) return request;

  const messages = request.messages.map(({ role, content }) => ({
    role,
    content: typeof content === "string" ? content : content.map((block) => smaller.get(block) ?? block),
  }));
  return { ...request, messages };
}

const isMedia = (block: Block): block is MediaBlock =>
  (block.type === "image" || block.type === "document") && typeof (block as MediaBlock).source?.data === "string";

function longerSide({ source }: MediaBlock): number {
  const size = pngOrJpegSize(Buffer.from(source.data.slice(0, HEAD_CHARS), "base64"));
  return size ? Math.max(size.width, size.height) : 0;
}

async function asJpeg(image: MediaBlock, maxSide: number): Promise<MediaBlock | null> {
  const bytes = await reencodeImage(Buffer.from(image.source.data, "base64"), { maxSide }, { jpeg: JPEG_QUALITY });
  if (!bytes) return null;
  const data = Buffer.from(bytes).toString("base64");
  return { ...image, source: { type: "base64", media_type: "image/jpeg", data } };
}
