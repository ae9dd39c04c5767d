import type { ComponentType } from "react";
import type { StageId } from "../../shared/project/stages";

/** The screen of each stage that has one. */
export const SCREENS: Partial<Record<StageId, ComponentType>> = {};

export const hasScreen = (stage: StageId): boolean => Object.hasOwn(SCREENS, stage);
