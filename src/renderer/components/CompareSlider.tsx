import { type CSSProperties, type PointerEvent, useRef, useState } from "react";
import styles from "./CompareSlider.module.css";

interface CompareSliderProps {
  /** Shown left of the line. */
  a: string;
  /** Shown right of it. */
  b: string;
  labelA: string;
  labelB: string;
  height?: CSSProperties["height"];
}

/** Two pictures in the same place, with a line between them that is dragged. */
export function CompareSlider({ a, b, labelA, labelB, height = 320 }: CompareSliderProps) {
  /** Percent of the width. */
  const [position, setPosition] = useState(50);
  const isDragged = useRef(false);
  const drag = ({ currentTarget, clientX }: PointerEvent) => {
    if (!isDragged.current) return;
    const { left, width } = currentTarget.getBoundingClientRect();
    setPosition(Math.min(100, Math.max(0, ((clientX - left) / width) * 100)));
  };
  const release = () => {
    isDragged.current = false;
  };
  return (
    <div
      className={styles.slider}
      style={{ height, "--position": `${position}%` } as CSSProperties}
      onPointerDown={(event) => {
        isDragged.current = true;
        drag(event);
      }}
      onPointerMove={drag}
      onPointerUp={release}
      onPointerLeave={release}
    >
      <img src={b} alt={labelB} draggable={false} />
      <img src={a} alt={labelA} draggable={false} className={styles.left} />
      <i className={styles.handle}>⇔</i>
      <span className={styles.labels}>
        <span>{labelA}</span>
        <span>{labelB}</span>
      </span>
    </div>
  );
}
