/** Makes a list of `count` values. It grows value by value: a count alone takes no memory. */
export function times<T>(count: number, make: (index: number) => T): T[] {
  const list: T[] = [];
  for (let i = 0; i < count; i++) list.push(make(i));
  return list;
}
