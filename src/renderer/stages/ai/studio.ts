import { createStore, type StoreApi, useStore as useStoreOf } from "zustand";
import type { RenderRecord } from "../../../shared/project/project";
import { DEFAULT_AI_SETTINGS, type GenerationSettings } from "../../ai/images/generateImage";
import type { ViewNotes } from "../../ai/images/promptPins";
import type { GuidanceMaps } from "../../graphics/frame/types";
import { type Desk, openDesk } from "../../pictures/desk";
import { store } from "../../store/store";

/** Pixels. The image model follows their ratio. */
export const SIZES = [
  { label: "1536 × 1024 (οριζόντια)", width: 1536, height: 1024 },
  { label: "1024 × 1536 (κατακόρυφη)", width: 1024, height: 1536 },
  { label: "1024 × 1024 (τετράγωνη)", width: 1024, height: 1024 },
  { label: "1024 × 768 (SD 1.5)", width: 1024, height: 768 },
] as const;

/** Pixels. */
export interface Size {
  width: number;
  height: number;
}

/** One look of a camera, from which prompts and images are made. */
export interface Capture {
  render: RenderRecord;
  maps: GuidanceMaps;
  /** Null for a project without notes. */
  notes: ViewNotes | null;
  /** What it was taken of, each of them compared by `===`; see `subjectOf`. */
  of: readonly unknown[];
}

/** What the image model is told of one view. */
export interface ViewPrompt {
  prompt: string;
  negative: string;
  /** The assistant's words on its prompt. */
  remarks: string;
  /** Numbers of the notes that the prompt took care of; absent before there is one. */
  honoured?: number[];
}

/** What the AI stage works with from its opening on. Images, comments and briefs are in the project. */
export interface StudioState {
  /** The 3D view, and who uses it. */
  readonly desk: Desk;
  /** Index in `SIZES`. */
  size: number;
  style: string;
  /** By the camera's id. */
  prompts: ReadonlyMap<string, ViewPrompt>;
  settings: GenerationSettings;
  capture: Capture | null;
  /** Of the picture that is being taken, where it isn't the chosen size. */
  shape: Size | null;
  /** Null shows the model. */
  shownId: string | null;
  isCompared: boolean;
  /** Clicks on the image place comments. */
  isCommented: boolean;
  editedComment: string | null;
}

export type Studio = StoreApi<StudioState>;

export const openStudio = (): Studio =>
  createStore(() => ({
    desk: openDesk(),
    size: 0,
    style: store().project.scene?.style ?? "",
    prompts: new Map(),
    settings: DEFAULT_AI_SETTINGS,
    capture: null,
    shape: null,
    shownId: null,
    isCompared: false,
    isCommented: false,
    editedComment: null,
  }));

const NO_PROMPT: ViewPrompt = { prompt: "", negative: "", remarks: "" };

export const promptFor = (cameraId: string, { prompts }: Pick<StudioState, "prompts">): ViewPrompt =>
  prompts.get(cameraId) ?? NO_PROMPT;

export const keepPrompt = (studio: Studio, cameraId: string, patch: Partial<ViewPrompt>): void =>
  studio.setState((state) => ({
    prompts: new Map(state.prompts).set(cameraId, { ...promptFor(cameraId, state), ...patch }),
  }));

export const useStudio: <Slice>(studio: Studio, slice: (state: StudioState) => Slice) => Slice = useStoreOf;

/** An image of which something is left open takes the next click for a comment. */
export const showImage = (studio: Studio, id: string | null, hasComments = false): void =>
  studio.setState({ shownId: id, isCompared: false, isCommented: hasComments, editedComment: null });
