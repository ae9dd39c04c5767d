import styles from "./Warnings.module.css";

/** One line until it is opened: the first warning, and how many there are. */
export function Warnings({ warnings }: { warnings: readonly string[] }) {
  return (
    <details
      className={styles.box}
      onKeyDown={({ key, currentTarget }) => {
        if (key === "Escape") currentTarget.open = false;
      }}
    >
      <summary>
        <strong>Προειδοποιήσεις:</strong>
        <span className={styles.count}>{warnings.length}</span>
        <span className={styles.first}>{warnings[0]}</span>
      </summary>
      <ul>
        {warnings.map((warning) => (
          <li key={warning}>{warning}</li>
        ))}
      </ul>
    </details>
  );
}
