import type { UserQuestion } from "../../../shared/interpretation/record";
import type { Floor } from "../../../shared/project/project";

/** A question with the key of its answer in the parameters. */
export type KeyedQuestion = UserQuestion & { key: string };

/** What was asked of every drawing; with several floors each question tells its own. */
export const questionsOf = (floors: readonly Floor[]): KeyedQuestion[] =>
  floors.flatMap(({ id, name, interpretation }) =>
    interpretation.questions.map((question) =>
      floors.length > 1
        ? { ...question, key: `${id}:${question.id}`, label: `[${name}] ${question.label}` }
        : { ...question, key: question.id },
    ),
  );
