/** A picture that can be drawn. Rejects when it is none, or damaged. */
export async function decodeImage(dataUrl: string): Promise<HTMLImageElement> {
  const image = new Image();
  image.src = dataUrl;
  await image.decode();
  return image;
}
