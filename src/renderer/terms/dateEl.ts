/** "" without a time. */
export const dateEl = (iso: string | null): string =>
  iso ? new Date(iso).toLocaleString("el-GR", { dateStyle: "medium", timeStyle: "short" }) : "";
