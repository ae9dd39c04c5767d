/** Things numbered from 0, joined into groups. A group goes by its lowest member. */
export class DisjointSets {
  private readonly parents: Int32Array;

  constructor(count: number) {
    this.parents = Int32Array.from({ length: count }, (_, i) => i);
  }

  join(a: number, b: number): void {
    const lowestA = this.lowest(a);
    const lowestB = this.lowest(b);
    if (lowestA < lowestB) this.parents[lowestB] = lowestA;
    else this.parents[lowestA] = lowestB;
  }

  /** The lowest member of the group that i belongs to. */
  lowest(i: number): number {
    const { parents } = this;
    let root = i;
    while (parents[root] !== root) {
      parents[root] = parents[parents[root]];
      root = parents[root];
    }
    return root;
  }
}
