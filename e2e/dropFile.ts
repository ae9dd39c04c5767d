/*
 * Imitates a file drop by sending the event straight to the import region.
 */
import type { Page } from "playwright-core";

/** Lets a file fall on the import screen. */
export async function dropFile(page: Page, name: string, content: string): Promise<void> {
  // A DataTransfer exists only in the browser, so it is made there and passed on by its handle.
  const dataTransfer = await page.evaluateHandle(
    ([name, content]) => {
      const transfer = new DataTransfer();
      transfer.items.add(new File([content], name));
      return transfer;
    },
    [name, content] as const,
  );
  await page.getByRole("region", { name: "Σχέδιο ή μοντέλο" }).dispatchEvent("drop", { dataTransfer });
}
