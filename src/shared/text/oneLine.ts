/** Names in drawings may take several lines. */
export const oneLine = (text: string): string => text.replace(/\s+/g, " ");
