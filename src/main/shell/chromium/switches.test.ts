/*
 * Checks that joinFeatures merges repeated feature lists, drops the doubled Vulkan and moves the
 * result to the end.
 */
import { expect, it } from "vitest";
import { joinFeatures } from "./switches";

it("joins what the browser should be able to do into one list", () => {
  const switches = ["enable-features=Vulkan,WebGPU", "no-first-run", "enable-features=Vulkan,VulkanFromANGLE"];
  expect(joinFeatures(switches)).toEqual(["no-first-run", "enable-features=Vulkan,WebGPU,VulkanFromANGLE"]);
});
