/** One row of the project's door and window schedule; metres. */
export interface ScheduleItem {
  code: string;
  kind: "door" | "window" | "any";
  width: number;
  height: number;
  material?: string;
  description?: string;
}
