import { useState } from "react";
import type { BuildParams } from "../../../shared/bim/params";
import { Field } from "../../components/Field";
import { NumberField } from "../../components/NumberField";
import { useStore } from "../../store/store";
import { type ParamField, possibleValues } from "./fields";

interface ParamFieldsProps {
  fields: readonly ParamField[];
  params: BuildParams;
}

export const ParamFields = ({ fields, params }: ParamFieldsProps) =>
  fields.map((field) => <Param key={field.label} field={field} params={params} />);

function Param({ field, params }: { field: ParamField; params: BuildParams }) {
  const { label, title, read, store, disabled, ...bounds } = field;
  const [isRefused, setRefused] = useState(false);
  const [least, most] = possibleValues(field);
  const accepts = (value: number) => value >= least && value <= most;
  const update = (value: number) => {
    setRefused(false);
    useStore.getState().updateParams(store(value));
  };
  return (
    <Field label={label} title={title} hint={isRefused && `Γίνεται από ${greek(least)} έως ${greek(most)}.`}>
      <NumberField
        {...bounds}
        value={read(params)}
        disabled={disabled?.(params)}
        accepts={accepts}
        onRefused={() => setRefused(true)}
        onChange={update}
        empty={accepts(0) ? () => update(0) : undefined}
      />
    </Field>
  );
}

const greek = (value: number) => value.toLocaleString("el-GR", { maximumFractionDigits: 2 });
