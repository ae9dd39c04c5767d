import { createRef, type RefObject } from "react";
import { createStore, type StoreApi, useStore } from "zustand";
import type { Viewport3DHandle } from "../graphics/view/viewport3DHandle";
import { type RenderSettings, START_SETTINGS } from "./settings";

/** What the render stage works with. Each time it opens it gets a new desk: work for an old one ends with it. */
export interface DeskState {
  readonly view: RefObject<Viewport3DHandle | null>;
  settings: RenderSettings;
  /** The path trace that is under way. */
  trace: { samples: number; target: number } | null;
  /** It was given up before it could start. */
  isTraceCancelled: boolean;
  /** Whose picture is being taken. Whatever is undone meanwhile, the view stays with it. */
  cameraId: string | null;
  /** The camera that a batch is at, from 1. */
  batch: { position: number; count: number; name: string } | null;
  /** No camera of the batch comes after this one. */
  isBatchStopped: boolean;
  /** By renders, a sun study or a film. */
  isViewTaken: boolean;
  /** Null shows the newest render. */
  selectedId: string | null;
}

export type Desk = StoreApi<DeskState>;

export const openDesk = (): Desk =>
  createStore(() => ({
    view: createRef<Viewport3DHandle>(),
    settings: START_SETTINGS,
    trace: null,
    isTraceCancelled: false,
    cameraId: null,
    batch: null,
    isBatchStopped: false,
    isViewTaken: false,
    selectedId: null,
  }));

export const useDesk: <Slice>(desk: Desk, slice: (state: DeskState) => Slice) => Slice = useStore;

/** One thing at a time uses the view. */
export const isAtWork = ({ isViewTaken }: DeskState): boolean => isViewTaken;

export const changeSettings = (desk: Desk, change: Partial<RenderSettings>): void =>
  desk.setState(({ settings }) => ({ settings: { ...settings, ...change } }));
