import { LoadingManager } from "three";

/** For files of strangers, which may name any address: only what stands in the file itself is loaded. */
export function closedLoader(refusal: string): LoadingManager {
  const manager = new LoadingManager();
  manager.setURLModifier((address) => {
    if (!/^(data|blob):/i.test(address)) throw new Error(refusal);
    return address;
  });
  return manager;
}
