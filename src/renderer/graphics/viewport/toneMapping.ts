import {
  ACESFilmicToneMapping,
  AgXToneMapping,
  NeutralToneMapping,
  ReinhardToneMapping,
  type ToneMapping,
} from "three";

const OPERATORS = new Map<string, ToneMapping>([
  ["AgX", AgXToneMapping],
  ["Neutral", NeutralToneMapping],
  ["Reinhard", ReinhardToneMapping],
]);

/** Names come from files and from the assistant: an unknown one means the usual look. */
export const toneMappingOf = (name: string): ToneMapping => OPERATORS.get(name) ?? ACESFilmicToneMapping;
