/*
 * The fields of a tool, as the JSON schema that the model is given. A description tells the model what belongs into a
 * field; the answer is checked by the operation that reads it.
 */

export type Schema = Readonly<Record<string, unknown>>;

interface Bounds {
  minimum?: number;
  maximum?: number;
}

export const text = (description?: string): Schema => ({ type: "string", description });
export const number = (description?: string, bounds?: Bounds): Schema => ({ type: "number", description, ...bounds });
export const integer = (description?: string): Schema => ({ type: "integer", description });
export const flag = (description?: string): Schema => ({ type: "boolean", description });
export const choice = (values: readonly string[], description?: string): Schema => ({
  type: "string",
  enum: values,
  description,
});

export const orNull = (schema: Schema): Schema => ({
  ...schema,
  type: [schema.type, "null"],
  ...(Array.isArray(schema.enum) && { enum: [...schema.enum, null] }),
});

export const listOf = (
  items: Schema,
  description?: string,
  bounds?: { minItems?: number; maxItems?: number },
): Schema => ({
  type: "array",
  description,
  items,
  ...bounds,
});

/** A field whose name ends in "?" may be left out. */
export function record(fields: Readonly<Record<string, Schema>>, description?: string): Schema {
  const names = Object.keys(fields);
  const required = names.filter((name) => !name.endsWith("?"));
  return {
    type: "object",
    description,
    properties: Object.fromEntries(names.map((name) => [name.replace(/\?$/, ""), fields[name]])),
    ...(required.length > 0 && { required }),
  };
}
