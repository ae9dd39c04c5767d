import type { BimModel } from "../bim/model";
import { defaultParams } from "../bim/params";
import { defaultSceneSetup } from "../scene/defaultSetup";
import type { SceneSetup } from "../scene/setup";
import type { Project } from "./project";

/** How a project shows its model before anybody dresses it. */
export const firstScene = (
  bim: BimModel,
  { params, furnitureLook }: Pick<Project, "params" | "furnitureLook">,
): SceneSetup => ({ ...defaultSceneSetup(bim, params ?? defaultParams()), ...furnitureLook });
