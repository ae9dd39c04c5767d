/*
 * Checks which addresses `webAddress` lets through and which it refuses.
 */
import { expect, it } from "vitest";
import { webAddress } from "./webAddress";

it("lets only web and mail addresses out of the application", () => {
  expect(webAddress("mailto:a@b.gr")).toBe("mailto:a@b.gr");
  // `C:\x.exe` parses, with `c:` as its scheme, while the empty address doesn't parse; both end in
  // the same error.
  for (const address of ["file:///etc/passwd", "smb://host/share", "javascript:1", "C:\\x.exe", ""]) {
    expect(() => webAddress(address)).toThrow("Ο σύνδεσμος δεν είναι διεύθυνση ιστού.");
  }
});
