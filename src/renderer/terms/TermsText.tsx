import { TERMS, TERMS_INTRO, type TermsBlock } from "../../shared/terms/termsText";
import styles from "./Terms.module.css";

/** The whole terms of use; they scroll by themselves, also by the keys. */
export function TermsText() {
  return (
    // biome-ignore lint/a11y/noNoninteractiveTabindex: the keys scroll what has the focus
    <article className={styles.text} tabIndex={0} data-first>
      <p className={styles.intro}>{TERMS_INTRO}</p>
      {TERMS.map(({ n, title, blocks }) => (
        <section key={n} id={`terms-${n}`}>
          <h2>
            {n}. {title}
          </h2>
          {blocks.map((block) => (
            <Block key={JSON.stringify(block)} block={block} />
          ))}
        </section>
      ))}
    </article>
  );
}

function Block({ block }: { block: TermsBlock }) {
  if ("h" in block) return <h3>{block.h}</h3>;
  if ("p" in block) return <p>{block.p}</p>;
  return (
    <ul>
      {block.ul.map((item) => (
        <li key={item}>{item}</li>
      ))}
    </ul>
  );
}
