/** What a drawing is called: its file without the ending, and without the number of one sheet in it ("floors.dwg #2"). */
export const drawingName = (file: string): string => file.replace(/\.(dxf|dwg)\b.*$/i, "");
