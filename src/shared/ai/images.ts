import type { CameraType } from "../scene/camera";
import type { SceneSetup } from "../scene/setup";
import type { FacadeSheets, RoomSheet } from "../scene/sheetRecord";
import type { ViewGeometry } from "../scene/viewGeometry";

/*
 * What the page asks about pictures of the building, and what comes back. Pictures are PNG in base64 without the head of
 * a data URL, unless a media type says otherwise. Places in a picture are percent: u of the width from the left, v of
 * the height from the top. `model` is the AI model to ask; without one the settings decide.
 */

/** A photograph or a product page that the images follow. */
export interface PromptReference {
  label: string;
  /** What it applies to; "all" for the whole image. */
  target: string;
  description?: string;
  url?: string;
  imageBase64?: string;
  /** "image/jpeg" when absent. */
  mediaType?: string;
}

/** An earlier image of the project that a new one must agree with. */
export interface ConsistencyRef {
  imageId: string;
  cameraName: string;
  imageBase64: string;
  /** What both views show, in English. */
  shared: string[];
  /** 0 to 1. */
  score: number;
  /** An earlier attempt of the very same view. */
  sameCamera?: boolean;
  /** Close-ups. */
  crops?: { label: string; imageBase64: string; mediaType?: string }[];
}

/** What views of a 3D floor plan show, in place of a building from the air. */
export const PLAN_VIEW =
  "a furnished 3D floor plan seen from above: its walls are cut low, it has no ceilings and no roof, and every room lies open";

/** A user's note as one view sees it. */
export interface PromptPin {
  /** From 1: its place in the project's list of notes. */
  n: number;
  text: string;
  kind: string;
  kindText?: string;
  room?: string;
  /** Metres above the floor. */
  z: number;
  /** "sheet" for furniture that accepted images established. */
  source?: string;
  /** It belongs to this view. Pins of older images lack it: there `visible` decides. */
  mandatory?: boolean;
  status: PinStatus;
  inFrame?: boolean;
  visible: boolean;
  u?: number;
  v?: number;
  /** Metres from the camera. */
  distance?: number;
  /** Where it is, in English. */
  placement?: string;
  /** How accepted images show it. */
  established?: string;
}

/** The notes that an image had to keep; those of other rooms and storeys stand in its list as well. */
export const bindingPins = ({ pins = [] }: { pins?: readonly PromptPin[] }): PromptPin[] => {
  const isOld = !pins.some(({ mandatory }) => mandatory !== undefined);
  return pins.filter((pin) => (isOld ? pin.visible : pin.mandatory));
};

export type PinStatus = "visible" | "hidden" | "out-of-frame" | "behind" | "other-room" | "other-storey" | "elsewhere";

/** The room that an interior camera stands in. */
export interface RoomInfo {
  name: string;
  /** English. */
  function: string;
  functionHint: string;
  /** m². */
  area?: number;
  size?: string;
  storeyName?: string;
  /** How it was found, for the user. */
  how?: string;
  /** Of the same storey. */
  otherRooms: string[];
}

/** What a view has to agree with, and where. */
export interface SpatialContext {
  view: ViewGeometry;
  surroundings?: string;
  roomSheet?: string;
  facadeSheet?: string;
  priorImages: ConsistencyRef[];
  /** Where the shared things fall in the new picture. */
  matching?: string[];
}

/** A comment on an accepted image; without a place it means the whole of it. */
export interface NumberedComment {
  n: number;
  text: string;
  u?: number;
  v?: number;
}

export interface ArtDirectRequest {
  model?: string;
  imageBase64?: string;
  bimSummary: string;
  current: SceneSetup;
  style?: string;
}

export interface CritiqueRequest {
  model?: string;
  imageBase64: string;
  /** The base render with numbers where the user's notes must appear. */
  annotatedImageBase64?: string;
  bimSummary: string;
  setup: SceneSetup;
  /** What must be in the picture, and where. */
  checklist?: string[];
  /** What earlier images established. */
  sheet?: string;
  consistency?: ConsistencyRef[];
}

export interface ImagePromptRequest {
  model?: string;
  /** The base render. */
  imageBase64: string;
  /** An accepted image that the user wants changed. */
  editOf?: { imageBase64: string; annotatedImageBase64?: string; prompt: string; comments: NumberedComment[] };
  cameraName: string;
  cameraType: CameraType;
  /** An outside view of a 3D floor plan. */
  isPlan?: boolean;
  roomInfo?: RoomInfo;
  style: string;
  /** For this camera only. */
  viewBrief?: string;
  furniture?: string;
  /** On the last attempt. */
  feedback?: string;
  styleSheet?: string;
  setup: SceneSetup;
  extraNegative?: string;
  spatial?: SpatialContext;
  bimSummary: string;
  references?: PromptReference[];
  annotations?: PromptPin[];
  annotatedImageBase64?: string;
}

export interface ImagePrompt {
  prompt: string;
  negativePrompt: string;
  settings: Record<string, unknown>;
  notes: string;
  model: string;
  /** Numbers of the notes that the prompt took care of. */
  notesHonoured: number[];
  /** As the assistant understood it. */
  room?: string;
  /** One line a comment. */
  changes?: string[];
}

export interface ExtractSheetRequest {
  model?: string;
  /** The accepted image. */
  imageBase64: string;
  cameraName: string;
  cameraType: CameraType;
  room?: string;
  roomFunction?: string;
  view: ViewGeometry;
  notes?: { n: number; text: string; kind: string; placement?: string }[];
  /** The one that made the image. */
  prompt?: string;
  existing?: RoomSheet | null;
  existingFacades?: FacadeSheets;
}

/** `room` for an interior view, `facades` for any other. */
export interface ExtractedSheet {
  model: string;
  room?: RoomSheet;
  facades?: FacadeSheets;
}

export interface ImageGenerateRequest {
  prompt: string;
  negativePrompt?: string;
  /** Only `model` counts. */
  settings?: { model?: string; [more: string]: unknown };
  /** Only their ratio counts. */
  width: number;
  height: number;
  /** The render, or the earlier image that is refined or changed. */
  baseImage?: string;
  lineImage?: string;
  depthImage?: string;
  references?: PromptReference[];
  consistency?: ConsistencyRef[];
  matching?: string[];
  annotations?: PromptPin[];
  /** The picture with numbered markers. */
  annotatedImage?: string;
  room?: Pick<RoomInfo, "name" | "function">;
  cameraType?: CameraType;
  isPlan?: boolean;
  edits?: NumberedComment[];
  refine?: boolean;
}

export interface GeneratedImage {
  image: string;
  /** One line that is kept with the image. */
  info: string;
}

export interface ImageSettings {
  backend: "openai";
  /** Someone is logged in. */
  hasOpenaiKey: boolean;
  openaiKeyHint: string;
  openaiModel: string;
  openaiQuality: string;
}

export interface PickImagesOptions {
  title?: string;
  /** Several, unless false. */
  multi?: boolean;
  /** Pixels; 1024 when absent. */
  maxSide?: number;
}

export interface PickedImage {
  name: string;
  /** JPEG; "" for a file that can't be read as a picture. */
  dataUrl: string;
}

/** What a product page says and shows. */
export interface LinkPreview {
  title?: string;
  description?: string;
  /** JPEG. */
  dataUrl?: string;
  finalUrl: string;
}
