import type { Tirva, TirvaMenu } from "../bridge/tirva";

declare global {
  interface Window {
    readonly tirva: Tirva;
    readonly tirvaMenu: TirvaMenu;
  }
}
