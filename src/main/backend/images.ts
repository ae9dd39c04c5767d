/*
 * Answers image edits without a model: the first input picture is stretched to the requested size
 * and tinted. The request is read from JSON or from a multipart form into one Edit, checked, and
 * priced before anything is drawn. editImage then returns an offer whose `make` does the drawing,
 * so a caller that finds too few credits can stop without that work. The estimate serves both as
 * `need` and as the amount charged.
 */
import { createCanvas, loadImage } from "@napi-rs/canvas";
import { creditsFromUsd } from "../../shared/billing/credits";
import { DEFAULT_BILLING_PRICING, estimateImageUsd } from "../../shared/billing/pricing";
import type { PaidService } from "./paid";
import { type Answer, type Asked, ok, refuse } from "./routes";

const SIZES = ["1024x1024", "1536x1024", "1024x1536"];
const MAX_INPUTS = 16;
const MODELS = ["gpt-image-2.6-sunburst", "gpt-image-2.5-sunburst", "gpt-image-1", "gpt-text-5"];

interface Edit {
  fields: Record<string, unknown>;
  images: Buffer[];
}

export const listImageModels = (): Answer =>
  ok({ object: "list", data: MODELS.map((id) => ({ id, object: "model" })) });

/** The first picture of the request, in the size that was asked for and in an evening's colours. */
export const editImage: PaidService = (asked) => {
  // The header is compared as a whole, just as the server does before it parses a body; JSON under
  // a longer header has no boundary and ends in the 400 below.
  const edit = asked.headers["content-type"] === "application/json" ? editInJson(asked) : editInForm(asked);
  if (!edit) return refuse(400, { message: "The request is neither JSON nor a form." });
  const { fields, images } = edit;
  const { model, prompt, size, quality } = fields;
  if (!MODELS.includes(String(model))) return refuse(404, { message: `The model '${model}' does not exist.` });
  if (!prompt) return refuse(400, { message: "Missing required parameter: 'prompt'." });
  if (!SIZES.includes(String(size))) return refuse(400, { message: `Invalid value: '${size}'.` });
  if (images.length === 0 || images.length > MAX_INPUTS) return refuse(400, { message: "Between 1 and 16 inputs." });

  const usd = estimateImageUsd(
    DEFAULT_BILLING_PRICING,
    String(model),
    String(quality),
    images.length,
    String(prompt).length,
  );
  const credits = creditsFromUsd(usd);
  return {
    need: credits,
    async make() {
      // "1536x1024" becomes 1536 and 1024. The check against SIZES has made sure that there are
      // two numbers.
      const [width, height] = String(size).split("x").map(Number);
      const picture = await loadImage(images[0]);
      const canvas = createCanvas(width, height);
      const context = canvas.getContext("2d");
      context.drawImage(picture, 0, 0, width, height);
      context.fillStyle = "rgba(255, 150, 60, 0.25)";
      context.fillRect(0, 0, width, height);
      const b64_json = (await canvas.encode("png")).toString("base64");
      return { charged: credits, answer: ok({ created: 0, data: [{ b64_json }] }) };
    },
  };
};

function editInJson({ body }: Asked): Edit | null {
  if (!body) return null;
  const urls = (Array.isArray(body.images) ? body.images : []).map((image) => String(image?.image_url));
  // Of a data URL only what follows the first comma is decoded. Without a comma indexOf gives -1,
  // so the slice starts at 0 and takes the whole text.
  return { fields: body, images: urls.map((url) => Buffer.from(url.slice(url.indexOf(",") + 1), "base64")) };
}

function editInForm({ headers, bytes }: Asked): Edit | null {
  const boundary = /^multipart\/form-data; boundary=(.+)$/.exec(String(headers["content-type"]))?.[1];
  if (!boundary) return null;
  const edit: Edit = { fields: {}, images: [] };
  // latin1 turns each byte into one character and back, so pictures survive being split as text.
  // The slice drops what precedes the first boundary and the "--" that follows the last.
  for (const part of bytes.toString("latin1").split(`--${boundary}`).slice(1, -1)) {
    // The first blank line ends the part's headers. Later ones belong to the content and are put
    // back by the join; the last two characters are the line break before the next boundary.
    const [head, ...rest] = part.split("\r\n\r\n");
    const content = Buffer.from(rest.join("\r\n\r\n").slice(0, -2), "latin1");
    const name = /name="([^"]+)"/.exec(head)?.[1] ?? "";
    if (name === "image[]") edit.images.push(content);
    else edit.fields[name] = content.toString();
  }
  return edit;
}
