import { fileURLToPath } from "node:url";
import { runnerImport } from "vite";

const standIn = fileURLToPath(new URL("../src/main/backend/standIn.ts", import.meta.url));
const { module } = await runnerImport(standIn);
const { base, origin } = await module.startBackend({
  port: 4180,
  onCode: (email, code) => console.log(`Login code for ${email}: ${code}`),
});
console.log(`The backend's stand-in runs at ${base}
Enter this address in the application: Ρυθμίσεις → Για προχωρημένους: διεύθυνση server
Calls fail, and answers are chosen, at ${origin}
Login codes appear here. Accounts are forgotten when it ends (Ctrl+C).`);
