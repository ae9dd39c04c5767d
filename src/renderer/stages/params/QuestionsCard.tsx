import { Card } from "../../components/Card";
import { Check, Select, TextField } from "../../components/controls";
import { Field } from "../../components/Field";
import { NumberField } from "../../components/NumberField";
import { useStore } from "../../store/store";
import styles from "./ParamsStage.module.css";
import type { KeyedQuestion } from "./questions";

interface QuestionsCardProps {
  questions: readonly KeyedQuestion[];
  answers: Readonly<Record<string, unknown>>;
}

export function QuestionsCard({ questions, answers }: QuestionsCardProps) {
  return (
    <Card title="Ερωτήσεις του Claude για αυτό το σχέδιο">
      {questions.map((question) => (
        <Question
          key={question.key}
          question={question}
          answer={Object.hasOwn(answers, question.key) ? answers[question.key] : question.default}
        />
      ))}
      <small className={styles.footnote}>
        Οι απαντήσεις αποθηκεύονται στο έργο και δίνονται στο Claude ως πλαίσιο (art direction, συνομιλία).
      </small>
    </Card>
  );
}

function Question({ question, answer = "" }: { question: KeyedQuestion; answer: unknown }) {
  const { key, type, unit, reason, options = [] } = question;
  const store = (value: string | number | boolean) => useStore.getState().updateParams({ extra: { [key]: value } });
  const label = unit ? `${question.label} (${unit})` : question.label;
  if (type === "boolean") {
    return (
      <Check checked={!!answer} title={reason} onChange={store}>
        {label}
        {reason && <small className={styles.footnote}>{reason}</small>}
      </Check>
    );
  }
  return (
    <Field label={label} title={reason} hint={reason}>
      {type === "select" && <Choice chosen={String(answer)} options={options} onChange={store} />}
      {type === "number" && (
        <NumberField value={answer === "" ? null : Number(answer)} onChange={store} empty={() => store(0)} />
      )}
      {type !== "select" && type !== "number" && (
        <TextField value={String(answer)} onChange={(event) => store(event.target.value)} />
      )}
    </Field>
  );
}

interface ChoiceProps {
  chosen: string;
  options: readonly string[];
  onChange(option: string): void;
}

/** As long as nothing is chosen it says so: the first option would look like the answer. */
function Choice({ chosen, options, onChange }: ChoiceProps) {
  const offered = options.includes(chosen) ? options : [chosen, ...options];
  return <Select value={chosen} options={offered.map((option) => [option, option])} onChange={onChange} />;
}
