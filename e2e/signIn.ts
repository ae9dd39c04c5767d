/*
 * Signs the app in to the test backend through the settings dialog, and returns when the credits
 * are shown and the dialog is gone.
 */
import type { BackendStandIn } from "../src/main/backend/standIn";
import type { App } from "./app";

const EMAIL = "maria@grafeio.gr";

/** Logs in as a user does, with credits for a day of work. */
export async function signIn({ page }: App, backend: BackendStandIn): Promise<void> {
  await page.getByRole("banner").getByRole("button", { name: "Claude" }).click();
  const settings = page.getByRole("dialog", { name: "Ρυθμίσεις" });
  await settings.getByText("Για προχωρημένους").click();
  // This comes before the email, so that the login request already goes to the test backend.
  await settings.getByLabel("Διεύθυνση server").fill(backend.base);
  await settings.getByLabel("email", { exact: true }).fill(EMAIL);
  await page.keyboard.press("Enter");
  const code = settings.getByLabel("κωδικός");
  await code.waitFor();
  // The code is asked for only after its field has appeared, when the login has been started.
  await code.fill(backend.codeFor(EMAIL));
  await page.keyboard.press("Enter");
  const renew = settings.getByRole("button", { name: "Ανανέωση", exact: true });
  await renew.waitFor();
  // Given after the login, so it takes the renewal to bring the new sum onto the page.
  backend.give(EMAIL, 100_000);
  await renew.click();
  await settings.getByText("100.000").first().waitFor();
  await page.keyboard.press("Escape");
  await settings.waitFor({ state: "detached" });
}
