/** "21/6/2026 03:30 μ.μ." */
export function fmtTime(iso: string): string {
  const at = new Date(iso);
  const time = at.toLocaleTimeString("el-GR", { hour: "2-digit", minute: "2-digit" });
  return `${at.toLocaleDateString("el-GR")} ${time}`;
}

export const fmtSize = (bytes: number): string =>
  bytes > 1_000_000 ? `${(bytes / 1_000_000).toFixed(1)} MB` : `${Math.round(bytes / 1000)} kB`;
