import { useEffect, useRef } from "react";
import { dataUrlToBlob } from "../graphics/video/blobs";
import styles from "./Thumbnail.module.css";

/** Pixels, for screens with two of them in one. */
const WIDTH = 280;

/** A small copy: twenty-four whole renders would take gigabytes as soon as they are shown. */
export function Thumbnail({ dataUrl }: { dataUrl: string }) {
  const canvas = useRef<HTMLCanvasElement>(null);
  useEffect(() => {
    let isShown = true;
    async function draw(): Promise<void> {
      const picture = await createImageBitmap(await dataUrlToBlob(dataUrl), {
        resizeWidth: WIDTH,
        resizeQuality: "high",
      });
      if (!isShown || !canvas.current) return;
      canvas.current.width = picture.width;
      canvas.current.height = picture.height;
      canvas.current.getContext("bitmaprenderer")!.transferFromImageBitmap(picture);
    }
    // A picture that can't be read leaves its place empty.
    draw().catch(() => {});
    return () => {
      isShown = false;
    };
  }, [dataUrl]);
  return <canvas ref={canvas} className={styles.thumbnail} />;
}
