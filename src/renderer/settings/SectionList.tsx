import { type RefObject, useEffect, useState } from "react";
import styles from "./Settings.module.css";

/** From here on a heading counts as the one that is being read. Pixels below the page's upper edge. */
const READING_LINE = 60;

/** The names of a long page's sections: the list follows the page, and leads through it. */
export function SectionList({ page }: { page: RefObject<HTMLElement | null> }) {
  const [names, setNames] = useState<readonly string[]>([]);
  const [current, setCurrent] = useState(0);
  useEffect(() => {
    const element = page.current;
    if (!element) return;
    setNames(sectionsOf(element).map((section) => section.dataset.name ?? ""));
    const follow = () => setCurrent(sectionBeingRead(element));
    element.addEventListener("scroll", follow, { passive: true });
    return () => element.removeEventListener("scroll", follow);
  }, [page]);
  return (
    <nav aria-label="Ενότητες" className={styles.list}>
      <h2>Ρυθμίσεις</h2>
      {names.map((name, index) => (
        <button
          key={name}
          type="button"
          aria-current={index === current ? "true" : undefined}
          onClick={() => page.current && sectionsOf(page.current)[index]?.scrollIntoView({ behavior: "smooth" })}
        >
          {name}
        </button>
      ))}
    </nav>
  );
}

const sectionsOf = (page: HTMLElement) => [...page.querySelectorAll<HTMLElement>(":scope > section")];

function sectionBeingRead(page: HTMLElement): number {
  const sections = sectionsOf(page);
  // The last ones may be too short to reach the line.
  if (page.scrollTop + page.clientHeight > page.scrollHeight - 4) return sections.length - 1;
  const line = page.getBoundingClientRect().top + READING_LINE;
  return Math.max(
    0,
    sections.findLastIndex((section) => section.getBoundingClientRect().top <= line),
  );
}
