import styles from "./Field.module.css";

interface SliderProps {
  value: number;
  min: number;
  max: number;
  step: number;
  onChange(value: number): void;
  disabled?: boolean;
  title?: string;
  "aria-label"?: string;
}

export function Slider({ onChange, ...rest }: SliderProps) {
  return (
    <input
      type="range"
      className={styles.slider}
      onChange={(event) => onChange(event.target.valueAsNumber)}
      {...rest}
    />
  );
}
