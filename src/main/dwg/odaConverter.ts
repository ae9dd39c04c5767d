/*
 * Turns a DWG drawing into DXF text by running an external program on a copy of it. convertWithOda
 * finds the program and makes a temporary folder, which it removes again whether the conversion
 * succeeds or fails. In between, convertIn puts the copy in one subfolder, has the program write
 * to another and picks the result by what it finds there. The way the program ended doesn't decide
 * alone: a complete DXF is taken even after a failure.
 */
import { execFile } from "node:child_process";
import { existsSync, readdirSync } from "node:fs";
import { mkdir, mkdtemp, readdir, readFile, rm, writeFile } from "node:fs/promises";
import { tmpdir } from "node:os";
import { basename, join, parse } from "node:path";
import type { DrawingFile, Preferences } from "../../shared/channels/records";
import { ODA_CONVERTER_PAGE } from "../../shared/dwg/converterPage";
import { decodeDxfBuffer } from "../../shared/text/decode";
import { readPlain } from "../files/readPlain";

const WIN_DIRS = ["C:\\Program Files\\ODA", "C:\\Program Files (x86)\\ODA"];
const IN_BUNDLE = "Contents/MacOS/ODAFileConverter";

const ODA_HELP = `Τα DWG 2000 / 2004 / 2007 / 2010 / 2013 / 2018 διαβάζονται απευθείας από την Tirva· για πολύ παλιές εκδόσεις (R14 και πριν) χρειάζεται ο δωρεάν ODA File Converter (${ODA_CONVERTER_PAGE}). Εγκατάστησέ τον και, αν δεν βρεθεί αυτόματα, όρισε τη διαδρομή του στις Ρυθμίσεις → DWG. Εναλλακτικά αποθήκευσε το σχέδιο ως DXF ή ως DWG 2018 από το CAD σου.`;

const ODA_CHOSEN =
  "Οι Ρυθμίσεις → DWG λένε «πάντα με τον ODA File Converter»: όρισε εκεί τη διαδρομή του, ή διάλεξε «αυτόματα», για να διαβαστεί το σχέδιο απευθείας.";

/** The external converter: where the user says, else where its installer puts it; of several the last by name. */
export function findOdaConverter({ odaPath = "" }: Preferences): string | null {
  // A macOS bundle is a folder and can't be executed, so "ODA.app/" becomes
  // "ODA.app/Contents/MacOS/ODAFileConverter". An empty path stays empty and is skipped below.
  const chosen = /\.app\/?$/i.test(odaPath) ? join(odaPath, IN_BUNDLE) : odaPath;
  // Whole paths are compared as plain text, so on Linux /usr/local/bin is tried first, then
  // /usr/bin, then /opt.
  const installed = installedConverters().sort().reverse();
  // A chosen path that doesn't exist falls through to the installed ones. Existence is all that is
  // checked here; whether the file can be executed shows in run.
  return [chosen, ...installed].find((path) => path !== "" && existsSync(path)) ?? null;
}

function installedConverters(): string[] {
  if (process.platform === "win32") return WIN_DIRS.flatMap(convertersIn);
  if (process.platform === "darwin") return [join("/Applications/ODAFileConverter.app", IN_BUNDLE)];
  return ["/usr/bin/ODAFileConverter", "/usr/local/bin/ODAFileConverter", "/opt/ODAFileConverter/ODAFileConverter"];
}

function convertersIn(folder: string): string[] {
  try {
    const versions = readdirSync(folder).filter((name) => /ODAFileConverter/i.test(name));
    return versions.map((name) => join(folder, name, "ODAFileConverter.exe"));
  } catch {
    // A parent folder that is missing or can't be read counts as holding no converter.
    return [];
  }
}

/** `nativeWhy` tells why the drawing wasn't read without the converter. */
export async function convertWithOda(dwgPath: string, preferences: Preferences, nativeWhy = ""): Promise<DrawingFile> {
  const converter = findOdaConverter(preferences);
  if (!converter) {
    // Whoever demanded the converter is told how to change that setting; otherwise the help
    // explains which drawings need it.
    const help = preferences.dwgReader === "oda" ? ODA_CHOSEN : ODA_HELP;
    // Without nativeWhy the sentence would begin with a space.
    throw new Error(`${nativeWhy} Δεν βρέθηκε ο ODA File Converter. ${help}`.trimStart());
  }
  // A folder for each call keeps simultaneous conversions apart, so the output found later belongs
  // to this drawing.
  const folder = await mkdtemp(join(tmpdir(), "tirva-dwg-"));
  try {
    const text = await convertIn(folder, dwgPath, converter);
    return { path: dwgPath, name: dxfNameOf(dwgPath), text };
  } finally {
    // An error thrown here would replace the result, or the error that says why the conversion
    // failed.
    await rm(folder, { recursive: true, force: true }).catch(() => {});
  }
}

/**
 * Replaces just a final .dwg, in either case: "plan 1.DWG" gives "plan 1.dxf". A name with another
 * ending stays as it is.
 */
export const dxfNameOf = (dwgPath: string): string => basename(dwgPath).replace(/\.dwg$/i, ".dxf");

async function convertIn(folder: string, dwgPath: string, converter: string): Promise<string> {
  const [source, target] = [join(folder, "in"), join(folder, "out")];
  await Promise.all([mkdir(source), mkdir(target)]);
  const copy = plainName(basename(dwgPath));
  // The converter works on a copy and isn't told the path of the original.
  await writeFile(join(source, copy), await readPlain(dwgPath));
  // Version and type of the output, no subfolders, repair what is damaged, only this file.
  const failure = await run(converter, [source, target, "ACAD2018", "DXF", "0", "1", copy]);

  // The output is found by its ending, in either case, so nothing depends on how the converter
  // names it.
  const written = await readdir(target);
  const dxf = written.find((name) => /\.dxf$/i.test(name));
  const text = dxf ? decodeDxfBuffer(await readFile(join(target, dxf))) : null;
  // After a failure the text must reach its EOF; a partial or absent one becomes this error. After
  // a normal end the text is taken without that check.
  if (failure && !isComplete(text)) throw new Error(`Ο ODA File Converter απέτυχε: ${failure}`);
  if (text !== null) return text;
  const report = written.find((name) => /\.err$/i.test(name));
  // The report can be long, so the message quotes at most 300 characters of it.
  const said = report ? ` ${(await readFile(join(target, report), "utf8")).slice(0, 300)}` : "";
  throw new Error(`Ο ODA File Converter δεν παρήγαγε DXF για το ${basename(dwgPath)}.${said}`);
}

/** The converter knows its input by its ending, and finds no names beyond ASCII. */
function plainName(name: string): string {
  // From space to tilde are the printable ASCII characters. One letter outside them replaces the
  // whole name, so "κάτοψη.dwg" becomes "drawing_" with the current milliseconds.
  if (!/^[ -~]+$/.test(name)) return `drawing_${Date.now()}.dwg`;
  // "plan.dxf" becomes "plan.dwg", while "plan 1.DWG" is kept.
  return /\.dwg$/i.test(name) ? name : `${parse(name).name}.dwg`;
}

/**
 * Three minutes.
 */
const WITHIN_MS = 180_000;

/** Null, or what a converter says that ends badly. One that hangs is ended. */
function run(converter: string, args: string[]): Promise<string | null> {
  const options = {
    timeout: WITHIN_MS,
    killSignal: "SIGKILL",
    windowsHide: true,
    maxBuffer: 64 * 1024 * 1024,
  } as const;
  return new Promise((resolve, reject) => {
    // The error covers a bad exit code, a signal, the time limit and too much output, as well as a
    // program that can't be started.
    execFile(converter, args, options, (error, _output, said) => {
      // On success there is no error, and the blank one leaves syscall at "".
      const { syscall = "" }: NodeJS.ErrnoException = error ?? new Error();
      // A program that never started has written nothing, so this rejects. Other failures resolve
      // with stderr, or the error's message if that is blank, so that convertIn can still look at
      // the output.
      if (syscall.startsWith("spawn")) reject(new Error(`Ο ODA File Converter δεν εκτελείται (${converter}).`));
      else resolve(error && (said.trim() || error.message));
    });
  });
}

/** A converter that is ended while it writes leaves a part of the drawing. */
const isComplete = (text: string | null): boolean => text !== null && /(^|\n)\s*0\s*\nEOF\s*$/.test(text.slice(-100));
