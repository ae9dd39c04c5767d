/** A sky as the online catalogue lists it. */
export interface OnlineHdri {
  id: string;
  name: string;
  tags: string[];
  categories: string[];
  /** Popularity, higher first. */
  rank: number;
  evsCap?: unknown;
  whitebalance?: unknown;
  date_taken?: unknown;
}

export interface OnlineModel {
  id: string;
  name: string;
  tags: string[];
  categories: string[];
  rank: number;
  /** Of furniture; null for what no plan has. */
  kind: string | null;
}
