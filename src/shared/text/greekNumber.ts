/** With a point between thousands and a comma before decimals, of which it keeps three. */
export const greekNumber = (value: number): string => value.toLocaleString("el-GR");
