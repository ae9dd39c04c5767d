/** Object types by their number; the higher ones are those of `parseClasses`. */
export const NAMES: ReadonlyMap<number, string> = new Map([
  [1, "TEXT"],
  [2, "ATTRIB"],
  [3, "ATTDEF"],
  [4, "BLOCK"],
  [5, "ENDBLK"],
  [6, "SEQEND"],
  [7, "INSERT"],
  [8, "MINSERT"],
  [10, "VERTEX_2D"],
  [11, "VERTEX_3D"],
  [12, "VERTEX_MESH"],
  [13, "VERTEX_PFACE"],
  [14, "VERTEX_PFACE_FACE"],
  [15, "POLYLINE_2D"],
  [16, "POLYLINE_3D"],
  [17, "ARC"],
  [18, "CIRCLE"],
  [19, "LINE"],
  [20, "DIMENSION_ORDINATE"],
  [21, "DIMENSION_LINEAR"],
  [22, "DIMENSION_ALIGNED"],
  [23, "DIMENSION_ANG3PT"],
  [24, "DIMENSION_ANG2LN"],
  [25, "DIMENSION_RADIUS"],
  [26, "DIMENSION_DIAMETER"],
  [27, "POINT"],
  [28, "3DFACE"],
  [29, "POLYLINE_PFACE"],
  [30, "POLYLINE_MESH"],
  [31, "SOLID"],
  [32, "TRACE"],
  [33, "SHAPE"],
  [34, "VIEWPORT"],
  [35, "ELLIPSE"],
  [36, "SPLINE"],
  [37, "REGION"],
  [38, "3DSOLID"],
  [39, "BODY"],
  [40, "RAY"],
  [41, "XLINE"],
  [43, "OLEFRAME"],
  [44, "MTEXT"],
  [45, "LEADER"],
  [46, "TOLERANCE"],
  [47, "MLINE"],
  [74, "OLE2FRAME"],
  [77, "LWPOLYLINE"],
  [78, "HATCH"],
  // What an add-on drew that the program which saved the file didn't have.
  [498, "ACAD_PROXY_ENTITY"],
]);

/** The types that are entities in every file. */
export const FIXED_ENTITY: ReadonlySet<number> = new Set([...NAMES.keys(), 9]);

export const TYPE_BLOCK_TABLE = 48;
export const TYPE_BLOCK_HEADER = 49;
export const TYPE_LAYER = 51;
export const TYPE_LINE_TYPE = 57;
