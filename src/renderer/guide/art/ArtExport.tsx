/*
 * Draws three document sheets side by side, each with a small picture of its contents and a
 * coloured name tag, above two lines that list the export formats. `Sheet` moves its whole group
 * into place, so the pictures passed as children use the sheet's own coordinates. `Storey` is
 * stacked twice for the building on the first sheet.
 */
import type { ReactNode } from "react";
import { Drawing } from "./Drawing";

interface SheetProps {
  /**
   * Left edge of the sheet, which is 52 wide: 34, 94 and 154 leave gaps of 8 and equal margins of
   * 34.
   */
  x: number;
  name: string;
  /**
   * Fills the tag behind the dark name, so it has to be a light colour.
   */
  color: string;
  /**
   * Painted over the paper but under the text lines. Nothing clips it, so it should end above y
   * 68, where those lines begin.
   */
  children: ReactNode;
}

/** A document with what it holds, two lines of text and its kind. */
const Sheet = ({ x, name, color, children }: SheetProps) => (
  <g transform={`translate(${x} 18)`}>
    <path fill="#23272f" stroke="#333a45" d="M5 0h33l14 14v85a5 5 0 0 1-5 5H5a5 5 0 0 1-5-5V5a5 5 0 0 1 5-5z" />
    <path fill="#333a45" d="M38 0v10a4 4 0 0 0 4 4h10z" />
    {children}
    <path stroke="#9aa3b2" strokeOpacity=".6" strokeWidth="2" d="M9 69h34M9 75h22" />
    <rect x="9" y="83" width="34" height="14" rx="4" fill={color} />
    <text x="26" y="93" fill="#14161a" fontSize="8.5" fontWeight="700" textAnchor="middle">
      {name}
    </text>
  </g>
);

/** A storey on its slab. */
const Storey = ({ y }: { y: number }) => (
  <g transform={`translate(0 ${y})`}>
    <path fill="#39414f" d="M8.3 25.6L26 34.6L26 37L8.3 28Z" />
    <path fill="#2c313a" d="M26 37L43.7 28L43.7 25.6L26 34.6Z" />
    <path fill="#525d70" d="M26 16.5L43.7 25.6L26 34.6L8.3 25.6Z" />
    <path fill="#8a93a5" d="M10.5 25.6L26 33.4L26 26L10.5 18.1Z" />
    <path fill="#626c7e" d="M26 33.4L41.5 25.6L41.5 18.1L26 26Z" />
    <path fill="#dfe4ec" d="M26 10.2L41.5 18.1L26 26L10.5 18.1Z" />
  </g>
);

/**
 * The lower storey comes first, so that the upper slab, whose front corner is at y 37, covers the
 * wall top at 36. Both `tspan`s repeat `x`, since each line is centred on its own start point.
 */
export const ArtExport = () => (
  <Drawing label="Εξαγωγή">
    <Sheet x={34} name="IFC4" color="#4cc9f0">
      <Storey y={10} />
      <Storey y={0} />
    </Sheet>
    <Sheet x={94} name="GLB" color="#5ec27a">
      <path
        fill="#5ec27a"
        fillOpacity=".14"
        stroke="#5ec27a"
        strokeWidth="1.4"
        d="M9.5 37.4L26 45.9L42.5 37.4L42.5 20L26 11.6L9.5 20Z"
      />
      <path fill="none" stroke="#5ec27a" strokeWidth="1.4" d="M9.5 20L26 28.5L42.5 20M26 28.5L26 45.9" />
      <path fill="none" stroke="#5ec27a" strokeOpacity=".5" d="M9.5 37.4L26 28.5L42.5 37.4" />
    </Sheet>
    <Sheet x={154} name="PDF" color="#f3c46b">
      <rect x="9" y="22" width="34" height="24" rx="2" fill="url(#gSky)" />
      <path fill="#3b8f55" d="M9 39q17-6 34-1v6a2 2 0 0 1-2 2H11a2 2 0 0 1-2-2z" />
      <path fill="#fbf8f1" d="M19 33h13v8H19z" />
      <path fill="#b25a3c" d="m17 33 8.5-6 8.5 6z" />
      <circle cx="37.5" cy="27" r="2.5" fill="#f3c46b" />
      <path fill="none" stroke="#9aa3b2" d="M9.5 51h14v11h-14zM17 51v5M28.5 51h14v11h-14zM28.5 57h6" />
    </Sheet>
    <text y="146" fill="#9aa3b2" fontSize="7" textAnchor="middle">
      <tspan x="120">IFC4 · glTF · PNG · όψεις · ποσότητες CSV · </tspan>
      <tspan x="120" dy="9">
        PDF παρουσίασης · βίντεο
      </tspan>
    </text>
  </Drawing>
);
