import type { BuildParams } from "../../../shared/bim/params";
import { Field } from "../../components/Field";
import { NumberField } from "../../components/NumberField";
import { useStore } from "../../store/store";
import type { ParamField } from "./fields";

export function ParamFields({ fields, params }: { fields: readonly ParamField[]; params: BuildParams }) {
  const { updateParams } = useStore.getState();
  return fields.map(({ label, title, read, store, disabled, ...bounds }) => (
    <Field key={label} label={label} title={title}>
      <NumberField
        {...bounds}
        value={read(params)}
        disabled={disabled?.(params)}
        onChange={(value) => updateParams(store(value))}
        empty={() => updateParams(store(0))}
      />
    </Field>
  ));
}
