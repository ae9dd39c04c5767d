export const classes = (...names: (string | 0 | false | null | undefined)[]): string => names.filter(Boolean).join(" ");
