import { createServer, type RequestListener } from "node:http";
import type { AddressInfo } from "node:net";
import { loadImage } from "@napi-rs/canvas";
import { expect, it, onTestFinished } from "vitest";
import { startBackend } from "../backend/standIn";
import { decodeEntities, meta, tagsIn } from "./htmlMeta";
import { fetchReferenceLink } from "./productLinks";

/**
 * Port 0 lets the system choose a free port, which is why the address is read from the server once
 * it listens.
 */
async function serve(answer: RequestListener): Promise<string> {
  const server = createServer(answer);
  await new Promise<void>((resolve) => server.listen(0, "127.0.0.1", resolve));
  onTestFinished(() => {
    server.close();
    // `close` only refuses new connections; an answer that is still being written would stay open
    // without this.
    server.closeAllConnections();
  });
  return `http://127.0.0.1:${(server.address() as AddressInfo).port}`;
}

const sizeOf = async (dataUrl = "") => {
  const { width, height } = await loadImage(Buffer.from(dataUrl.slice(dataUrl.indexOf(",") + 1), "base64"));
  return [width, height];
};

it("reads a Greek shop's page in its own letters, with its picture", async () => {
  const { origin, stop } = await startBackend();
  onTestFinished(stop);
  const link = await fetchReferenceLink(` ${origin}/product`);
  expect(link).toMatchObject({
    title: "Καναπες L'atelier",
    description: "Λινο υφασμα & δρυς",
    finalUrl: `${origin}/product`,
  });
  expect(await sizeOf(link.dataUrl)).toEqual([1024, 768]);
  const picture = await fetchReferenceLink(`${origin}/product/picture.jpg`);
  // The picture's own link gives the same data URL as the page that shows it, and the last part of
  // its path as title.
  expect(picture).toMatchObject({ title: "picture.jpg", dataUrl: link.dataUrl });
  await expect(fetchReferenceLink(`${origin}/gone`)).rejects.toThrow("Η σελίδα απάντησε 404.");
});

it("stops at its limit in a page that doesn't end", async () => {
  const origin = await serve((_, response) => {
    response.writeHead(200, { "Content-Type": "text/html" });
    response.write("<title>Ταινία</title>");
    // Writes the next piece once the last is flushed, and goes on until the reader hangs up.
    const more = () => void (response.destroyed || response.write("x".repeat(100_000), () => setImmediate(more)));
    more();
  });
  expect(await fetchReferenceLink(origin)).toMatchObject({ title: "Ταινία" });
});

// The logo would win with 480,000 against 90,000, but its address rules it out. In the second page
// neither picture has a size, so the word "gallery" decides with 400 against 0.
it.each([
  ['<img src="a.jpg" width="300" height="300"><img src="/logo.png" width=800 height=600>', "/a.jpg"],
  ["<img src=plain.jpg><IMG class='gallery' src='/b.jpg'>", "/b.jpg"],
  ['<img src="icon.svg">', undefined],
])("takes the likeliest picture of %s", async (html, expected) => {
  const asked: (string | undefined)[] = [];
  const origin = await serve(({ url }, response) => {
    if (url !== "/") asked.push(url);
    response.writeHead(200, { "Content-Type": "text/html" }).end(html);
  });
  expect(await fetchReferenceLink(origin)).toEqual({ finalUrl: `${origin}/` });
  expect(asked).toEqual(expected ? [expected] : []);
});

it("reads what a page says of itself", () => {
  const tags = tagsIn(
    `<META content="L'atelier &amp;lt;" property='og:title'><meta name="description" content=" "><meta name=description content=λινό>`,
    ["meta"],
  );
  // Entities are decoded once: `&amp;lt;` becomes `&lt;` and not a bracket.
  expect(meta(tags, ["twitter:title", "og:title"])).toBe("L'atelier &lt;");
  expect(meta(tags, ["description"])).toBe("λινό");
  expect(decodeEntities("&#945;&nbsp;&#99999999;")).toBe("α &#99999999;");
});

it("walks over a hostile page once", () => {
  // These are 200,000 tags that never close; searching to the end of the page from each would take
  // quadratic time.
  const html = `${'<meta content="'.repeat(50_000)}${"<img ".repeat(100_000)}${"<meta a=' ".repeat(50_000)}`;
  expect(tagsIn(html, ["meta", "img"]).length).toBeGreaterThan(0);
});
