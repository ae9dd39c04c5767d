/*
 * Serves a small Greek product page in windows-1253 and the JPEG that it names as its picture. The
 * HTTP header gives no charset, so only the page's own meta tag tells how to decode it. Other
 * paths give null, which lets the caller try its next route.
 */
import { createCanvas } from "@napi-rs/canvas";
import type { Answer } from "./routes";

/** Between a Greek letter's number and its byte in windows-1253. */
const SHIFT = 0x2d0;

const PAGE = `<!doctype html><html><head>
<meta http-equiv="Content-Type" content="text/html; charset=windows-1253">
<title>Καναπες</title>
<meta property="og:title" content="Καναπες L'atelier">
<meta name="description" content='Λινο υφασμα &amp; δρυς'>
<meta property="og:image" content="/product/picture.jpg">
</head><body><h1>Καναπες</h1></body></html>`;

/** A shop's page as many in Greece are still written, and its picture. */
export function productPage(path: string): Answer | null {
  if (path === "/product") {
    // Greek letters move down to their byte's number, and latin1 then writes each character as one
    // byte: Α is 0x391, less 0x2d0 is 0xc1.
    const bytes = Buffer.from(
      PAGE.replace(/[Ͱ-Ͽ]/g, (letter) => String.fromCharCode(letter.charCodeAt(0) - SHIFT)),
      "latin1",
    );
    return { status: 200, headers: { "Content-Type": "text/html" }, body: bytes };
  }
  if (path !== "/product/picture.jpg") return null;
  const canvas = createCanvas(1600, 1200);
  const context = canvas.getContext("2d");
  context.fillStyle = "#d8cbb8";
  context.fillRect(0, 0, 1600, 1200);
  context.fillStyle = "#7a6a58";
  context.fillRect(200, 600, 1200, 350);
  context.fillRect(200, 420, 1200, 150);
  return { status: 200, headers: { "Content-Type": "image/jpeg" }, body: canvas.toBuffer("image/jpeg") };
}
