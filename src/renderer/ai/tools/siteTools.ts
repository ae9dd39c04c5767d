/*
 * Lets the assistant describe the surroundings of the building, give roles to the layers of the
 * survey and place the survey under the model. Input is reduced to well-formed values first, and
 * what does not fit is dropped or, for roles, told in the answer. The two survey tools stop at
 * once where the project has no site.
 */
import { COMPASS_EN, COMPASS8, type Compass } from "../../../shared/scene/compass";
import {
  CONTEXT_KIND_GR,
  type ContextKind,
  emptySurroundings,
  type SurroundingItem,
} from "../../../shared/scene/surroundings";
import { type ProjectSite, SITE_LAYER_ROLES } from "../../../shared/site/types";
import { store } from "../../store/store";
import { hasChanged, type Input, pointOf, records, rolesOf, type Tool, UNCHANGED } from "./asked";

const NO_SURVEY = "Δεν υπάρχει τοπογραφικό.";

export const SITE_TOOLS: Readonly<Record<string, Tool>> = {
  set_surroundings(input) {
    const { project, changeAi } = store();
    const old = project.ai.surroundings ?? { ...emptySurroundings(), source: "claude" as const };
    const items = records(input.items).flatMap(surroundingOf);
    // An old item gives way to a new one of the same direction and kind; the text plays no part.
    const isReplaced = ({ dir, kind }: SurroundingItem) => items.some((item) => item.dir === dir && item.kind === kind);
    const kept = input.replace === true ? [] : old.items.filter((item) => !isReplaced(item));
    // Say a north and an east item are stored and a new one replaces the north. Without replace
    // the east one is kept; with it, the east one goes and is told as removed, while the north one
    // counts as renewed.
    const gone = input.replace === true ? old.items.filter((item) => !isReplaced(item)) : [];
    const neighbourhood = typeof input.neighbourhood === "string" ? input.neighbourhood.trim() : "";
    // An empty list with replace still gets through while old items are there to remove. With
    // nothing to add, remove or name, the store is not touched.
    if (items.length + gone.length > 0 || neighbourhood) {
      changeAi({
        surroundings: {
          ...old,
          neighbourhood: neighbourhood || old.neighbourhood,
          items: [...kept, ...items],
          source: old.items.length > 0 ? "mixed" : "claude",
        },
      });
    }
    const removed = gone.length > 0 && `αφαιρέθηκαν: ${listOf(gone)}`;
    const told = [listOf(items), removed].filter(Boolean).join(" · ") || UNCHANGED;
    return `Περιβάλλων χώρος: ${told}${neighbourhood && ` · περιοχή: ${neighbourhood}`}`;
  },

  set_site_layer_roles(input) {
    const { project, updateSiteInterpretation } = store();
    if (!project.site) return NO_SURVEY;
    const { roles, line } = rolesOf("Ρόλοι τοπογραφικού", {
      ...{ items: records(input.roles), key: "layer", known: SITE_LAYER_ROLES },
      names: project.site.interpretation.layers.map(({ name }) => name),
    });
    if (roles.size === 0) return line;
    updateSiteInterpretation((old) => ({
      ...old,
      layers: old.layers.map((layer) => {
        // Layers that were not named keep their role and confidence; a role given here counts as
        // certain, with confidence 1.
        const role = roles.get(layer.name);
        return role ? { ...layer, role, confidence: 1 } : layer;
      }),
    }));
    return line;
  },

  set_site_alignment(input) {
    const { project, autoAnchorSite, updateSite } = store();
    if (!project.site) return NO_SURVEY;
    // This has to run before hasChanged, which then compares from the anchored state and speaks of
    // the patch alone. A result that is not empty is also the first part of the answer.
    const placed = input.auto === true && autoAnchorSite();
    const { anchor, rotationDeg, ...others } = placementOf(input);
    // What was found is better than what was guessed beside it.
    const patch = placed
      ? others
      : { ...others, ...(anchor && { anchor }), ...(rotationDeg !== undefined && { rotationDeg }) };
    const isGiven = hasChanged("site", () => updateSite(patch));
    // "No changes" is left out after a successful automatic placement, since it would contradict
    // the line before it.
    const told = isGiven || !placed ? `Τοπογραφικό: ${isGiven ? JSON.stringify(patch) : UNCHANGED}` : "";
    return [placed, told].filter(Boolean).join(" · ");
  },
};

const listOf = (items: readonly SurroundingItem[]): string =>
  items.map(({ dir, kind, text }) => `${COMPASS_EN[dir]}: ${kind} — ${text}`).join("; ");

/**
 * Gives a list of one or none, so that flatMap drops an item without a known direction or a text.
 * An unknown kind is kept as "other"; hasOwn keeps inherited names such as "toString" from passing
 * as kinds.
 */
function surroundingOf({ dir, kind, text, distance, height }: Input): SurroundingItem[] {
  if (!COMPASS8.includes(dir as Compass) || typeof text !== "string") return [];
  const known = typeof kind === "string" && Object.hasOwn(CONTEXT_KIND_GR, kind);
  return [
    {
      dir: dir as Compass,
      kind: known ? (kind as ContextKind) : "other",
      text,
      ...(typeof distance === "number" && { distance }),
      ...(typeof height === "number" && { height }),
      source: "claude",
    },
  ];
}

/**
 * Fields that do not fit are left out, so the stored ones stay. A groundLevel of null is a value
 * of its own and is passed on, and a margin of 0 is allowed. The rotation keeps its sign: 450
 * becomes 90, -450 becomes -90.
 */
function placementOf({ anchor, rotationDeg, groundLevel, flattenMargin, terrainMethod }: Input): Partial<ProjectSite> {
  const point = pointOf(anchor);
  return {
    ...(point && { anchor: point }),
    ...(typeof rotationDeg === "number" && { rotationDeg: rotationDeg % 360 }),
    ...((typeof groundLevel === "number" || groundLevel === null) && { groundLevel }),
    ...(typeof flattenMargin === "number" && flattenMargin >= 0 && { flattenMargin }),
    ...((terrainMethod === "tin" || terrainMethod === "idw") && { terrainMethod }),
  };
}
