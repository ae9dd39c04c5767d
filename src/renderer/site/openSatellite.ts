import type { SatelliteImage } from "../../shared/site/satellite";
import { decodeImage } from "../lib/decodeImage";

/** A project has one satellite image, which is drawn anew with every step of a drag: it stays decoded. */
let last: { dataUrl: string; picture: Promise<HTMLImageElement> } | null = null;

export function openSatellite({ dataUrl }: Pick<SatelliteImage, "dataUrl">): Promise<HTMLImageElement> {
  if (last?.dataUrl !== dataUrl) {
    const picture = decodeImage(dataUrl).catch(() => {
      throw new Error("image load failed");
    });
    last = { dataUrl, picture };
  }
  return last.picture;
}
