import { currentReading, type FolderReading, useFolder } from "./folderImport";
import { rasterInSteps } from "./raster";

/** Pixels. */
const SIDE = 300;
/** Milliseconds of a frame; the window needs the rest. */
const SHARE = 8;

let served: FolderReading | null = null;

/**
 * Draws the pictures that the sheets on show still lack, one a frame and a large one in several. A list calls it
 * whenever its sheets have changed.
 */
export async function drawThumbnails(): Promise<void> {
  const reading = currentReading();
  if (served === reading) return;
  served = reading;
  for (let item = nextBare(reading); item?.dxf; item = nextBare(reading)) {
    const { dxf } = item;
    const picture = rasterInSteps(dxf, SIDE, false, "image/jpeg");
    let thumb: string | undefined;
    while (thumb === undefined && reading.isWanted) {
      const start = await nextFrame();
      while (thumb === undefined && performance.now() - start < SHARE) thumb = picture.next().value ?? undefined;
    }
    if (!reading.isWanted) return;
    useFolder.setState(({ items }) => ({ items: items.map((one) => (one.dxf === dxf ? { ...one, thumb } : one)) }));
  }
  served = null;
}

const nextBare = (reading: FolderReading) =>
  reading.isWanted ? useFolder.getState().items.find(({ dxf, thumb }) => dxf && thumb === undefined) : undefined;

/** A hidden window draws no frames. */
const nextFrame = () =>
  new Promise<number>((resolve) => {
    const go = () => resolve(performance.now());
    requestAnimationFrame(go);
    setTimeout(go, 100);
  });
