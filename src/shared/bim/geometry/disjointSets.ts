/** Union-find: things numbered from 0, joined into groups. A group goes by its lowest member. */
export class DisjointSets {
  private readonly parents: Int32Array;

  constructor(private readonly count: number) {
    this.parents = new Int32Array(count);
    for (let i = 0; i < count; i++) this.parents[i] = i;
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

  /** The members of each group in ascending order, the group of the lowest first. */
  groups(): number[][] {
    const groups = new Map<number, number[]>();
    for (let i = 0; i < this.count; i++) {
      const lowest = this.lowest(i);
      const group = groups.get(lowest);
      if (group) group.push(i);
      else groups.set(lowest, [i]);
    }
    return [...groups.values()];
  }
}
