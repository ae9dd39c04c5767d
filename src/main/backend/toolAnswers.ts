/*
 * Makes up a model's tool calls by reading the prompt: an entry of TOOL_ANSWERS gets the request's
 * text and returns the input for the tool it is named after. The patterns and headings repeat the
 * wording of the prompts, so the two have to change together; where a pattern finds nothing, the
 * entry mostly falls back to a default or an empty list. No state is kept, so the same text gives
 * the same answer. Calls given by hand, queued or as chat lines, take the shape of Queued instead.
 */
import { kindFromText, storeyFromText } from "../../shared/reading/sheets/sheetWords";
import { COMPASS8 } from "../../shared/scene/compass";

/** What a test or a person wants the model to give a tool next. */
export interface Queued {
  tool: string;
  input: unknown;
  /** It needn't fit the tool's schema. */
  unchecked?: boolean;
}

type Input = Record<string, unknown>;
type Row = readonly string[];

/*
 * What the assistant's stand-in answers, made from the words of the request, so that a person can walk through every
 * feature. Each entry answers one tool.
 */

/** The rows of a table whose cells are parted by " | ", below its heading. */
function rowsBelow(text: string, heading: string): Row[] {
  // Without the heading indexOf gives -1 and this cuts a meaningless tail, which is why the return
  // line asks again whether the heading is there.
  const lines = text.slice(text.indexOf(heading)).split("\n").slice(1);
  // The table ends at the first line that doesn't start with a whole number and " | ", so its rows
  // must follow the heading directly. If no line ends it, -1 turns into undefined and the rows run
  // to the end of the text.
  const end = lines.findIndex((line) => !/^-?\d+ \| /.test(line));
  return text.includes(heading) ? lines.slice(0, end < 0 ? undefined : end).map((line) => line.split(" | ")) : [];
}

/**
 * The pattern needs the g flag, as matchAll throws without it.
 */
const all = (text: string, pattern: RegExp): RegExpExecArray[] => [...text.matchAll(pattern)];
/**
 * "2.1 × 0.9 m" gives [2.1, 0.9], because parseFloat stops at the unit. It also ignores the index
 * that `map` passes as a second argument.
 */
const sizeIn = (cell: string): [number, number] => cell.split(" × ").map(Number.parseFloat) as [number, number];

export const TOOL_ANSWERS: Readonly<Record<string, (text: string) => Input>> = {
  // Traces a plain rectangle whatever the drawing shows: outer walls 15 % inside the picture's
  // edges, one inner wall in the middle, two doors and a window. For 10 × 8 m the walls run from
  // 1.5 to 8.5 and from 1.2 to 6.8, so the house is 7 × 5.6 m, and the front door sits at x =
  // 3.25.
  submit_plan_trace(text) {
    const [, width = "10", depth = "8"] = /spans ([\d.]+) × ([\d.]+) m/.exec(text) ?? [];
    const texts = all(text.slice(text.indexOf("TEXTS OF THE DRAWING")), /«([^»]+)» \(([-\d.]+), ([-\d.]+)\)/g);
    // A text counts as a room's name if it consists of three or more capitals, spaces, dots or
    // hyphens. Digits or lower-case letters rule it out, which keeps dimensions away.
    const rooms = texts
      .filter(([, name]) => /^[Α-ΩA-Z .-]{3,}$/.test(name))
      .map(([, name, x, y]) => ({ name, x: Number(x), y: Number(y) }));
    const [w, d] = [Number(width), Number(depth)];
    const [left, right, low, high, middle] = [w * 0.15, w * 0.85, d * 0.15, d * 0.85, w / 2];
    const wall = (x1: number, y1: number, x2: number, y2: number, exterior = true) => {
      return { x1, y1, x2, y2, thickness: exterior ? 0.25 : 0.1, exterior };
    };
    return {
      widthM: right - left,
      depthM: high - low,
      scaleEvidence: "Ο κάναβος της εικόνας.",
      walls: [
        wall(left, low, right, low),
        wall(right, low, right, high),
        wall(right, high, left, high),
        wall(left, high, left, low),
        wall(middle, low, middle, high, false),
      ],
      openings: [
        { kind: "door", x: (left + middle) / 2, y: low, width: 1 },
        { kind: "door", x: middle, y: d / 2, width: 0.9 },
        { kind: "window", x: (middle + right) / 2, y: high, width: 1.4 },
      ],
      rooms,
      stairs: [],
      balconies: [],
      confidence: 0.8,
      notes: "Δοκιμαστική ιχνογράφηση.",
    };
  },

  submit_wall_review(text) {
    // A table that the text lacks adds no rows. The answer repeats the numbers of the rows, since
    // these tie a verdict to its bar.
    const bars = [...rowsBelow(text, "WALLS IN THE MODEL"), ...rowsBelow(text, "CANDIDATES (")];
    return {
      bars: bars.map(([n, colour]) => ({ n: Number(n), is: colour === "blue" ? "unsure" : "wall" })),
      missing: [],
      notes: "Οι τοίχοι στέκουν.",
    };
  },

  submit_plan_check: () => ({
    ok: true,
    ...{ remove_walls: [], add_walls: [], remove_openings: [], add_openings: [], remove_stairs: [], add_stairs: [] },
    notes: "Το μοντέλο συμφωνεί με την κάτοψη.",
  }),

  submit_furniture: (text) => ({
    items: rowsBelow(text, "NUMBERED OBJECTS").map(([n, size]) => ({ n: Number(n), is: kindBySize(...sizeIn(size)) })),
    missing: [],
    notes: "",
  }),

  submit_furnishing(text) {
    // Reads one line for each room and puts one piece into it, chosen by the room's name.
    const items = all(text, /^id (\S+) · «([^»]*)» .* outline ([^·\n]+)/gm).map(([, room, name, outline]) => {
      const points = all(outline, /\(([-\d.]+), ([-\d.]+)\)/g).map(([, x, y]) => [Number(x), Number(y)]);
      const [xs, ys] = [points.map(([x]) => x), points.map(([, y]) => y)];
      // The centre of the bounding box, not of the area: x values 0, 4, 4 and 0 give 2. In an
      // L-shaped room this point can lie outside the outline.
      const middle = (values: number[]) => (Math.min(...values) + Math.max(...values)) / 2;
      const [kind, w, d] = pieceFor(name);
      return { room, kind, x: middle(xs), y: middle(ys), w, d, angleDeg: 0 };
    });
    return { items, notes: "Ένα κομμάτι σε κάθε χώρο." };
  },

  submit_sheet_map(text) {
    // Makes one drawing of each piece, from its number and the fourth cell. Where the words name
    // no storey, piece 1 becomes storey 0, piece 2 storey 1. The title is the part before the
    // first " / ", or a numbered one when the cell is "-".
    const drawings = rowsBelow(text, "PIECES (number").map(([n, , , texts]) => ({
      pieces: [Number(n)],
      kind: kindFromText(texts) ?? "plan",
      storey: storeyFromText(texts) ?? Number(n) - 1,
      title: texts === "-" ? `Σχέδιο ${n}` : texts.split(" / ")[0],
      use: true,
      confidence: 0.8,
    }));
    return { drawings, ignored: [], notes: "Κάθε κομμάτι είναι ένα σχέδιο." };
  },

  submit_interpretation(text) {
    // The prior must stand on a single line, because the dot doesn't match a line break. Without
    // it there are no blocks, and the named layers below all become "ignore".
    const [, prior] = /HEURISTIC PRIOR \(may be wrong\):\n(\{.*\})/.exec(text) ?? [];
    const { layers = [], blocks = [] } = prior ? JSON.parse(prior) : {};
    // The names come from the prompt's list and not from the prior, so a layer that the prior
    // leaves out is answered as well.
    const named = all(text.slice(text.indexOf("LAYERS (")), /^- "([^"]+)" \| aci/gm).map(([, name]) => name);
    const roleOf = new Map<string, string>(layers.map((layer: Input) => [layer.name, layer.role]));
    // "guess: cm (×0.01" gives cm and 0.01; without a guess the unit is the metre, with factor 1.
    const [, unit = "m", toMeters = "1"] = /guess: (\w+) \(×([\d.]+)/.exec(text) ?? [];
    return {
      units: { unit, toMeters: Number(toMeters) },
      layers: named.map((name) => ({ name, role: roleOf.get(name) ?? "ignore", confidence: 0.9 })),
      blocks: blocks.map(({ name, role }: Input) => ({ name, role })),
      rooms: [],
      wallThicknessHints: { exterior: 0.25, interior: 0.1 },
      buildingType: "μονοκατοικία",
      storeysGuess: 1,
      questions: [
        { id: "use", label: "Ποια είναι η χρήση του κτιρίου;", type: "select", options: ["κατοικία", "γραφείο"] },
      ],
      notes: "Οι ρόλοι των layers επιβεβαιώθηκαν.",
    };
  },

  submit_elevation_fit(text) {
    // Only the first round asks for changes. Any other text is answered as done, which lets a loop
    // of rounds come to its end.
    if (!text.includes("ROUND 1 of")) return { done: true, confidence: 0.9, notes: "Τα ύψη συμφωνούν με τις όψεις." };
    const [, marks = ""] = /level marks of the drawing [^:]*: (.*)/.exec(text) ?? [];
    const levels = all(marks, /(-?[\d.]+) @/g).map(([, value]) => Number(value));
    // Only the first window's row is taken. Its sill goes up by 0.2, so 0.9 becomes about 1.1,
    // while the head stays; without such a row no opening is changed.
    const [window] = all(text, /^(\d+) \| window \|.* \| (-?[\d.]+) → (-?[\d.]+)$/gm);
    const [n, sill, head] = window?.slice(1).map(Number) ?? [];
    // The comparison by number is needed, since a plain sort compares as text and would put 10
    // before 3.
    return {
      storeyLevels: levels.sort((a, b) => a - b),
      openings: window ? [{ n, sill: sill + 0.2, head }] : [],
      done: false,
      confidence: 0.7,
      notes: "Οι στάθμες είναι από το σχέδιο. Η ποδιά του πρώτου παραθύρου είναι ψηλότερα.",
    };
  },

  // The storey is optional in a sheet's line. When it is absent the answer says null, which
  // differs from storey 0. An empty title falls back to the id, and kinds outside the four listed
  // are marked as not to be used.
  submit_folder_study: (text) => ({
    sheets: all(text, /^SHEET (\S+) .*guess: (\w+)(?:, storey (-?\d+))?; title candidate «([^»]*)»/gm).map(
      ([, id, kind, storey, title]) => ({
        ...{ id, kind, title: title || id },
        storey: storey === undefined ? null : Number(storey),
        use: ["plan", "elevation", "section", "site"].includes(kind),
        confidence: 0.8,
      }),
    ),
    building: { evidence: [] },
    conflicts: [],
    missing: ["Τομή του κτιρίου."],
    questions: [],
    notes: "Ο φάκελος διαβάστηκε.",
  }),

  submit_site_reading(text) {
    const outlines = rowsBelow(text, "NUMBERED OUTLINES");
    // Sorts the closed outlines by the number in their third cell, largest first. The filter has
    // made a new array, so `outlines` keeps its order for the roads.
    const closed = outlines
      .filter(([, kind]) => kind === "closed")
      .sort((a, b) => Number.parseFloat(b[2]) - Number.parseFloat(a[2]))
      .map(([n]) => Number(n));
    // With 400, 90 and 60 the first is the boundary, the second the building and the third a
    // neighbour. With fewer outlines the missing ones stay null.
    const [boundary = null, building = null, ...others] = closed;
    return {
      ...{ boundary, building },
      neighbours: others.map((mark) => ({ mark, storeys: 2 })),
      roads: outlines.filter(([, kind]) => kind === "open").map(([n]) => Number(n)),
      notes: "Το μεγαλύτερο περίγραμμα είναι το οικόπεδο.",
    };
  },

  // Indexes divisible by four, starting with 0, get a road, and the directions between them a
  // neighbour.
  submit_site_context: () => ({
    neighbourhood: "Αραιοδομημένη περιοχή με χαμηλά σπίτια.",
    items: COMPASS8.map((dir, index) =>
      index % 4 === 0
        ? { dir, kind: "road", text: "Δρόμος πλάτους 6 m", distance: 12 }
        : { dir, kind: "neighbour", text: "Διώροφη κατοικία με κεραμίδια", distance: 20, height: 7 },
    ),
    notes: "Δοκιμαστική ανάγνωση.",
  }),

  set_scene_setup: () => ({
    materials: {
      exteriorWall: {
        ...{ name: "Ζεστός σοβάς", baseColor: "#efe2cc", roughness: 0.9, metalness: 0 },
        ...{ pattern: "plaster", patternScale: 1 },
      },
    },
    sun: { dateTime: "2026-06-21T18:30", intensity: 3.5 },
    exposure: 1.1,
    notes: "Απογευματινό φως και ζεστός σοβάς.",
  }),

  critique_render: () => ({
    score: 7,
    summary: "Πειστική εικόνα. Το φως είναι λίγο σκληρό.",
    issues: [{ severity: "low", description: "Οι σκιές είναι σκληρές." }],
    adjustments: { exposure: 1.05 },
  }),

  submit_image_prompt(text) {
    // Keeps only the part from this view's heading to the next line that begins with one of the
    // two words, so notes listed after it don't count as this view's.
    const told = text.split("USER NOTES OF THIS VIEW")[1]?.split(/^(?:ESTABLISHED|Other notes)/m)[0] ?? "";
    const notes = all(told, /^#(\d+) «([^»]*)» = ([^:(]*)/gm);
    // A room found here makes the prompt an interior one. Without that heading the slice leaves
    // one character, nothing matches, and the exterior sentence is used.
    const [, name, use] = /«([^»]+)» = ([^,.(\n]+)/.exec(text.slice(text.indexOf("ROOM (authoritative"))) ?? [];
    const words = [
      use ? `Interior photograph of a ${use.trim().toLowerCase()}.` : "Exterior photograph of the building.",
      ...notes.map(([, , , kind]) => `The ${kind.trim()} stands exactly where the first image shows it.`),
      ..."Soft late afternoon light, warm plaster, oak joinery and clear glass, photographed with a 28 mm lens at eye height, true colours, fine grain, natural shadows, every wall, opening and proportion exactly as in the first image, calm Mediterranean garden beyond, nothing added and nothing removed from the composition of the base picture at all".split(
        " ",
      ),
    ];
    // Spreading undefined or false adds nothing, so `room` and `changes` are absent as keys, not
    // empty, when they don't apply.
    return {
      prompt: `${words.join(" ")}.`,
      negativePrompt: "cartoon, blur, distorted geometry, extra openings, text, watermark, people",
      notes: "Ζεστό απογευματινό φως.",
      ...(name && { room: `${name} = ${use}` }),
      notesHonoured: notes.map(([, n]) => Number(n)),
      ...(text.includes("EDIT MODE") && {
        changes: all(text, /#(\d+) «([^»]*)» (?:at|\()/g).map(([, , what]) => what),
      }),
    };
  },

  submit_sheet(text) {
    // "visible facades: north, east." gives two names. An empty list still counts as a question
    // about facades, since an empty array is truthy; only a text without the phrase goes on to the
    // room.
    const facades = /visible facades: ([^.\n]*)\./.exec(text)?.[1].split(", ").filter(Boolean);
    if (facades) {
      const told = "warm plaster, oak joinery, gravel and lavender in front, clear evening sky";
      return { facades: Object.fromEntries(facades.map((facade) => [facade, told])) };
    }
    const [, wall = null] = /visible walls: (\w+)/.exec(text) ?? [];
    // Shared by the sofa and the notes. The notes set `width` after spreading it, so they are 1
    // wide and the sofa 2.
    const place = { wall, along: 0.5, offset: 0, width: 2, depth: 0.9 };
    const notes = all(text, /^#(\d+) «([^»]*)» \(([^)]*)\)/gm).map(([, n, what]) => ({
      ...{ name: what, placement: "where the marker is", kind: "generic", ...place, width: 1 },
      fromNote: Number(n),
    }));
    const sofa = { name: "three-seat sofa in grey linen", placement: "centred on its wall", kind: "sofa", ...place };
    return {
      room: {
        items: [{ ...sofa, fromNote: null }, ...notes],
        materials: "oak floor, white plastered walls and ceiling, oak window frames",
        palette: "white, oak, grey",
        lighting: "late afternoon light from the window",
      },
    };
  },
};

/**
 * Expects the longer side first, and the order of the tests decides: 2 × 1.6 is a bed, 2 × 0.6 a
 * wardrobe, 2 × 0.8 a sofa, 1.2 × 0.8 a table.
 */
function kindBySize(long: number, short: number): string {
  if (long >= 1.8 && short >= 0.9) return "bed";
  if (long >= 1.6) return short < 0.7 ? "wardrobe" : "sofa";
  if (long >= 1) return "table";
  return long >= 0.6 ? "armchair" : "chair";
}

/**
 * The first match wins, so a name with both "kitchen" and "living" gets a table. A name that fits
 * none of the patterns gets a plant.
 */
function pieceFor(room: string): [kind: string, w: number, d: number] {
  if (/υπν|δωμ|bed/i.test(room)) return ["bed", 1.6, 2];
  if (/μπαν|λουτ|wc|bath/i.test(room)) return ["basin", 0.6, 0.45];
  if (/κουζ|τραπ|kitchen/i.test(room)) return ["table", 1.6, 0.9];
  return /σαλ|καθ|living/i.test(room) ? ["sofa", 2, 0.9] : ["plant", 0.4, 0.4];
}

/** In the chat a line "/tool NAME {json}" makes that call. */
export const callsIn = (text: string): Queued[] =>
  all(text, /^\/tool (\w+) (\{.*\})\s*$/gm).map(([, tool, input]) => ({ tool, input: JSON.parse(input) }));
