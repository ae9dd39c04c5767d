import { fileURLToPath } from "node:url";
import { runnerImport } from "vite";

const standIn = fileURLToPath(new URL("../src/main/library/fixtures/catalogues.ts", import.meta.url));
const { module } = await runnerImport(standIn);
const { origin } = await module.startCatalogues({ port: 4190 });
console.log(`The stand-in of both material catalogues runs at ${origin}
Start the application with TIRVA_CATALOGUES=${origin}
Downloads fail on request at the same address.`);
