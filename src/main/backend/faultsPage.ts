/*
 * Draws the HTML page on which faults are switched and model answers are queued, and applies what
 * its forms post back. switchFaults changes the fault table or pushes onto the queue and returns a
 * sentence, which faultsPage then shows as its message. Both work on the table and the array that
 * the caller passes in, so a post has to be applied before the page is drawn, or the page shows
 * the state from before it.
 */
import { FAULT_NAMES, FAULTS, type FaultName, type FaultTable } from "./faults";
import { escaped } from "./shop";
import type { Queued } from "./toolAnswers";
import { TOOL_ANSWERS } from "./toolAnswers";

/** A plain page on which a person lets calls fail, or says what the model answers next. */
export function faultsPage(faults: FaultTable, queued: readonly Queued[], message: string): string {
  const active = faults.active();
  const rows = FAULT_NAMES.map((name) => {
    // One fault can be on for several places at once, so its states are gathered and joined by ";
    // ". With `at` "/maps/static" and `left` 2 the text is "/maps/static: the next 2".
    const states = active
      .filter((one) => one.name === name)
      .map(
        ({ at, left }) =>
          `${at ?? "any call"}: ${Number.isFinite(left) ? `the next ${left}` : "until it is switched off"}`,
      );
    return `<form method="post" class="fault"><b>${escaped(name)}</b><span>${escaped(FAULTS[name].title)}</span>
<input type="hidden" name="fault" value="${escaped(name)}"><input name="at" list="places" placeholder="any call">
<input name="times" placeholder="1" title="How many requests; 0 until it is switched off">
<span><button name="do" value="on">on</button> <button name="do" value="off">off</button></span>
<b>${escaped(states.join("; "))}</b></form>`;
  });
  // Suggestions for both the fault's place and the tool field, as the two inputs share one
  // datalist. The paths stand without "/tirva", as the server compares them without it.
  const places = ["/anthropic/v1/messages", "/openai/v1/images/edits", "/maps/static", ...Object.keys(TOOL_ANSWERS)];
  return `<!doctype html><meta charset="utf-8"><title>The backend's stand-in</title>
<style>body{font:15px system-ui;margin:2rem;max-width:80rem}.fault{display:grid;grid-template-columns:12rem 1fr 14rem 3rem 6rem 14rem;gap:.75rem;margin:.3rem 0;align-items:start}textarea{width:40rem}</style>
<h1>The backend's stand-in</h1><p><strong>${escaped(message)}</strong></p>
<datalist id="places">${places.map((place) => `<option>${place}</option>`).join("")}</datalist>
<h2>Faults of paid calls</h2>${rows.join("")}
<h2>The model's next answer</h2><p>Waiting: ${escaped(queued.map(({ tool }) => tool).join(", ")) || "none"}</p>
<form method="post"><input name="tool" list="places" placeholder="tool" required><br>
<textarea name="input" rows="8" placeholder="{ … }" required></textarea><br>
<label><input type="checkbox" name="unchecked"> needn't fit the tool's schema</label>
<button name="do" value="answer">answer with this</button></form>`;
}

/** What the page's buttons do; answers what became of it. */
export function switchFaults(form: URLSearchParams, faults: FaultTable, queued: Queued[]): string {
  if (form.get("do") === "answer") {
    const tool = form.get("tool") ?? "";
    try {
      // JSON.parse throws before the push, so broken input leaves the queue as it was. A browser
      // posts nothing for an unticked checkbox, hence `has` and not the value.
      queued.push({ tool, input: JSON.parse(form.get("input") ?? ""), unchecked: form.has("unchecked") });
      return `The next call of ${tool} gets this answer.`;
    } catch (error) {
      return `This is no JSON: ${(error as Error).message}`;
    }
  }
  const name = form.get("fault") as FaultName;
  // The cast above checks nothing; this test is what makes `name` a real key of the table.
  if (!FAULT_NAMES.includes(name)) return "There is no such fault.";
  if (form.get("do") === "off") {
    faults.off(name);
    return `${name}: off.`;
  }
  // "0" means without end and "3" means 3; an empty, absent or unreadable number becomes 1.
  const times = form.get("times") === "0" ? Number.POSITIVE_INFINITY : Number(form.get("times")) || 1;
  faults.on(name, { at: form.get("at") || undefined, times });
  return `${name}: on.`;
}
