/** Joins the class names that apply. */
export const classes = (...names: (string | 0 | false | null | undefined)[]): string => names.filter(Boolean).join(" ");
