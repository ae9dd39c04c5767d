/*
 * Turns a project into one PDF by planning a list of pages and then drawing them in turn on a
 * single shared canvas. The list is complete before the first page is drawn, so the footer and the
 * progress reports know the total from the start. Each turn clears the canvas, waits for the
 * page's own drawing, adds the header and hands the canvas to canvasToPage; turns must not
 * overlap, since the next one wipes what the last one drew.
 */
import { DEFAULT_PARAMS } from "../../../../shared/bim/params";
import { buildPdf, type PdfPage } from "../../../../shared/export/pdfWriter";
import { computeQuantities } from "../../../../shared/export/quantities";
import type { Project } from "../../../../shared/project/project";
import { canvasToPage } from "../../../lib/canvasToPage";
import { painted } from "../../../lib/painted";
import { buildingAlone } from "../standingAlone";
import { areasPages } from "./areasPages";
import { coverPage } from "./coverPage";
import { elevationsPage } from "./elevationsPage";
import { notesPages } from "./notesPages";
import type { PresentationOptions } from "./options";
import { clear, header, newPage, type Page, type PlannedPage } from "./pageFrame";
import { aiPage, renderPage } from "./picturePages";
import { planPages } from "./planPages";

const QUALITY = 0.88;

/** What the office shows its client: every page a picture, one after the other on the same canvas. */
export async function buildPresentation(
  project: Project,
  options: PresentationOptions,
): Promise<{ pdf: Uint8Array<ArrayBuffer>; pages: number }> {
  const canvas = newPage();
  const page = canvas.getContext("2d")!;
  const plan = pagesOf(project, options, page);
  const pages: PdfPage[] = [];
  for (const [i, { name, title, subtitle = "", draw }] of plan.entries()) {
    clear(page);
    await draw(page);
    // After the drawing, so that the header lies on top of it. The cover has no title and so no
    // header, but it is counted: the page behind it is number 2.
    if (title) header(page, title, subtitle, options, i + 1, plan.length, project.name);
    pages.push(canvasToPage(canvas, QUALITY));
    options.onProgress?.(pages.length, plan.length, name);
    await painted();
  }
  const pdf = buildPdf(pages, {
    title: `${project.name} — παρουσίαση`,
    author: options.officeName || undefined,
    subject: "Αρχιτεκτονική παρουσίαση",
  });
  return { pdf, pages: pages.length };
}

function pagesOf(project: Project, options: PresentationOptions, page: Page): PlannedPage[] {
  const { bim, annotations, renders, aiImages } = project;
  if (!bim) throw new Error("Δεν υπάρχει μοντέλο.");
  const { include, elevations = [] } = options;
  const quantities = computeQuantities(bim, project.params ?? DEFAULT_PARAMS);
  // Left out, the notes vanish from the plans and from the list alike. Both get this one array,
  // because a note's number is its place in it.
  const notes = include.notes ? annotations : [];
  return [
    coverPage(project, bim, quantities, options),
    ...(include.plans ? planPages(buildingAlone(bim), notes) : []),
    ...(include.elevations && elevations.length > 0 ? [elevationsPage(elevations)] : []),
    ...(include.renders ? renders.map((render) => renderPage(project, render)) : []),
    ...(include.ai ? aiImages.map((image) => aiPage(project, image)) : []),
    ...(include.areas ? areasPages(bim, quantities, page) : []),
    ...(notes.length > 0 ? notesPages(bim, notes, page) : []),
  ];
}
