import { existsSync } from "node:fs";

/** Draws WebGL and WebGPU on the processor. One belongs to the other: the first WebGPU canvas fails without Vulkan. */
export const SOFTWARE_GRAPHICS: readonly string[] = [
  "use-vulkan=swiftshader",
  "use-gl=angle",
  "use-angle=swiftshader",
  "enable-features=Vulkan,VulkanFromANGLE",
  "disable-vulkan-surface",
  "use-webgpu-adapter=swiftshader",
  "enable-unsafe-swiftshader",
];

export const hasGraphicsCard = (): boolean => process.platform !== "linux" || existsSync("/dev/dri");
