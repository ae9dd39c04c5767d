/** With a point between thousands and a comma before decimals: as many as are asked for, else up to three. */
export const greekNumber = (value: number, decimals?: number): string =>
  value.toLocaleString("el-GR", { minimumFractionDigits: decimals, maximumFractionDigits: decimals });
