/*
 * Makes the pages that show one picture each, a render or an AI image, with its facts in the
 * subtitle. Titles are put together when the page is planned, but the picture is loaded when the
 * page is drawn, so one that can't be read leaves its place empty while the words remain. A render
 * may fill the whole width; an AI image leaves a column at the right for its prompt and notes.
 */
import { bindingPins } from "../../../../shared/ai/images";
import { ageOf, viewTitle } from "../../../../shared/project/pictureTitle";
import type { AiImage, Critique, Project, RenderRecord } from "../../../../shared/project/project";
import {
  COLORS,
  dateOf,
  drawContain,
  firstLines,
  PAGE,
  type PlannedPage,
  setFont,
  withImage,
  wrapText,
  write,
  writeLines,
} from "./pageFrame";

const WIDTH = PAGE.width - 2 * PAGE.margin;

const scoreOf = (critique: Critique | undefined): string => (critique ? `αξιολόγηση ${critique.score}/10` : "");

export function renderPage(project: Project, render: RenderRecord): PlannedPage {
  const view = viewTitle(render, project.scene?.cameras);
  const { createdAt, width, height, samples, critique, dataUrl } = render;
  // Facts that don't apply are false or empty, and are filtered out before joining, so no stray
  // dots remain.
  const facts = [
    dateOf(createdAt),
    ageOf(render, project),
    `${width}×${height}`,
    samples > 1 && `${samples} δείγματα`,
    scoreOf(critique),
  ];
  return {
    name: view ?? "Render",
    title: view ?? "Φωτορεαλιστική απόδοση",
    subtitle: facts.filter(Boolean).join(" · "),
    draw: (page) => withImage(dataUrl, (image) => void drawContain(page, image, PAGE.margin, 160, WIDTH, 980)),
  };
}

/** The words beside an AI image. */
const WORDS = { x: 1304, y: 190, width: 380, step: 24 };
const MOST_LINES = 40;
const LONGEST_PROMPT = 900;

export function aiPage(project: Project, image: AiImage): PlannedPage {
  const { createdAt, backend, critique, dataUrl, prompt } = image;
  return {
    name: "AI",
    title: `${viewTitle(image, project.scene?.cameras) ?? "Εικόνα"} — AI`,
    subtitle: [dateOf(createdAt), ageOf(image, project), backend, scoreOf(critique)].filter(Boolean).join(" · "),
    async draw(page) {
      await withImage(dataUrl, (picture) => void drawContain(page, picture, PAGE.margin, 160, 1194, 980));
      const small = { size: 18, color: COLORS.muted };
      setFont(page, small);
      // Filtered before the cut to eight, so pins from the sheet use up no places. Each keeps its
      // own number and at most two lines.
      const notes = bindingPins(image)
        .filter(({ source }) => source !== "sheet")
        .slice(0, 8)
        .flatMap(({ n, text }) => firstLines(wrapText(page, `${n}. ${text}`, WORDS.width), 2));
      const told = prompt.length > LONGEST_PROMPT ? `${prompt.slice(0, LONGEST_PROMPT)}…` : prompt;
      // The notes have their place at the foot, also under a long prompt.
      const room = Math.min(38, MOST_LINES - (notes.length > 0 ? notes.length + 2 : 0));
      // Eight notes of two lines leave the prompt 40 − 18 = 22 lines; without notes it gets 38. A
      // prompt already cut at 900 characters can be cut again here.
      const lines = firstLines(wrapText(page, told, WORDS.width), room);
      const y = writeLines(page, lines, WORDS.x, WORDS.y, WORDS.step, small) + 16;
      if (notes.length === 0) return;
      write(page, "Σημειώσεις που τηρήθηκαν:", WORDS.x, y, { size: 18, bold: true });
      writeLines(page, notes, WORDS.x, y + WORDS.step, WORDS.step, small);
    },
  };
}
