import type { AiSettings, Project } from "../../../shared/project/project";
import { withoutWordOf } from "../../../shared/project/thrownAway";
import type { ResultActions } from "../state";
import type { StoreTools } from "../tools";
import { fitPictures, madeRoomText } from "./pictureRoom";

const MAX_MESSAGES = 200;

const SETTINGS_OF_OLD_PROJECTS: AiSettings = { styleSheet: "", seed: 1, lockSeed: true, negative: "" };

const aiOf = ({ ai }: Project): AiSettings => ai ?? SETTINGS_OF_OLD_PROJECTS;

type ListField = "renders" | "aiImages" | "references";
type Item<Field extends ListField> = Project[Field][number];

/** The records are made elsewhere; here they are ordered, bounded, patched and dropped. */
export function resultActions({ get, set, commit, amendAll, markFresh, showUi }: StoreTools): ResultActions {
  const patchIn = <Field extends ListField>(field: Field, id: string, patch: Partial<Item<Field>>) => {
    const { project } = get();
    commit({ ...project, [field]: patched(project[field] as Item<Field>[], id, patch) });
  };
  const dropFrom = (field: ListField, id: string) => {
    const { project } = get();
    commit({ ...project, [field]: project[field].filter((item) => item.id !== id) });
  };
  /** A picture is finished while the user types: whoever takes the words back must not lose it with them. */
  const stepApart = () => {
    const { gesture, beginGesture } = get();
    if (gesture) beginGesture();
  };
  /** Answers the pictures that had to make room. */
  const keepPicture = (added: Partial<Pick<Project, "renders" | "aiImages">>, stage: "render" | "ai") => {
    const { project } = get();
    const { gone, ...pictures } = fitPictures({ ...project, ...added });
    const stageStamps = { ...project.stageStamps, [stage]: new Date().toISOString() };
    stepApart();
    commit({ ...project, ...pictures, stageStamps });
    stepApart();
    markFresh(stage);
    if (gone.length > 0) showUi({ toast: madeRoomText(gone, project.scene?.cameras) });
    return gone;
  };

  return {
    addRender: (render) => keepPicture({ renders: [render, ...get().project.renders] }, "render"),
    attachCritique: (id, critique) => patchIn("renders", id, { critique }),
    removeRender: (id) => dropFrom("renders", id),

    addAiImage: (image) => keepPicture({ aiImages: [image, ...get().project.aiImages] }, "ai"),
    attachAiCritique: (id, critique) => patchIn("aiImages", id, { critique }),
    setAiImageExcluded(id, excluded) {
      const { project } = get();
      const { aiImages, ...next } = excluded ? withoutWordOf(id, project) : project;
      commit({ ...next, aiImages: patched(aiImages, id, { excluded }) });
    },
    removeAiImage(id) {
      const { aiImages, ...next } = withoutWordOf(id, get().project);
      commit({ ...next, aiImages: aiImages.filter((image) => image.id !== id) });
    },
    setImageComments: (id, comments) => amendAll(({ aiImages }) => ({ aiImages: patched(aiImages, id, { comments }) })),

    addReferences(references) {
      const { project } = get();
      commit({ ...project, references: [...project.references, ...references] });
    },
    updateReference: (id, patch) => patchIn("references", id, patch),
    removeReference: (id) => dropFrom("references", id),

    setSchedule: (schedule) => commit({ ...get().project, schedule }),
    setAi(patch) {
      const now = aiOf(get().project);
      const fields = Object.keys(patch) as (keyof AiSettings)[];
      amendAll((project) => {
        const ai = aiOf(project);
        // What a step has changed since is its own to bring back.
        const same = fields.filter((field) => ai[field] === now[field]).map((field) => [field, patch[field]]);
        return { ai: { ...ai, ...Object.fromEntries(same) } };
      });
    },
    changeAi(patch, annotations = get().project.annotations) {
      const { project } = get();
      commit({ ...project, annotations, ai: { ...aiOf(project), ...patch } });
    },
    pushChat: (message) => amendAll(({ chat }) => ({ chat: [...chat, message].slice(-MAX_MESSAGES) })),
    tieChat: (messages) =>
      set(({ history }) => ({
        history: history.map((project) => ({
          ...project,
          chat: project.chat.filter((message) => !messages.includes(message)),
        })),
      })),
    clearChat: () => amendAll(() => ({ chat: [] })),
  };
}

const patched = <T extends { id: string }>(items: readonly T[], id: string, patch: Partial<T>): T[] =>
  items.map((item) => (item.id === id ? { ...item, ...patch } : item));
