import type { NumberedComment, PromptPin } from "../ai/images";
import type { Annotation } from "../bim/annotation";
import type { StoredFit } from "../bim/elevations/storedFit";
import type { BimModel, Rooms } from "../bim/model";
import type { BuildParams } from "../bim/params";
import type { ScheduleItem } from "../bim/schedule";
import type { DxfModel } from "../dxf/model";
import type { Point } from "../geometry/vector";
import type { Interpretation } from "../interpretation/record";
import type { Plan3DData } from "../plan3d/types";
import type { FolderStudy } from "../reading/study/records";
import type { Camera, CameraType } from "../scene/camera";
import type { ScenePatch, SceneSetup } from "../scene/setup";
import type { FacadeSheets, RoomSheet } from "../scene/sheetRecord";
import type { SurroundingsSheet } from "../scene/surroundings";
import type { SiteImagery } from "../site/imagery";
import type { ProjectSite } from "../site/types";
import type { StageId } from "./stages";

/** The whole state of one project, as it is written to its file. Never changed in place. */
export interface Project {
  version: number;
  id: string;
  /** "dxf" for drawings, folders and 3D plans; else the kind of the imported model. */
  source: "dxf" | "ifc" | "mesh";
  site: ProjectSite | null;
  name: string;
  /** The name that it got from its drawings, their folder or its model. */
  nameOfFiles?: string;
  createdAt: string;
  /** Time of the last undoable change. */
  updatedAt: string;
  /** Left over from version 1; always null. */
  dxf: null;
  interpretation: null;
  /** The first is the ground floor. */
  floors: Floor[];
  /** "" when there is none. */
  activeFloorId: string;
  params: BuildParams | null;
  bim: BimModel | null;
  /** The drawings or parameters have changed since the model was built. */
  isModelOutdated?: true;
  /**
   * The rooms of the last model, where they lie since its floors have moved or changed: what belongs to them finds them
   * in the next one.
   */
  lastRooms?: Rooms;
  /** The floors of the storeys, from the lowest up, before others were chosen for them; gone with the next model. */
  laidOn?: string[];
  scene: SceneSetup | null;
  /** How the 3D plan that the building was made of showed its furniture: the building's first scene shows it so, too. */
  furnitureLook?: Pick<SceneSetup, "furnitureModels" | "furnitureVolumes">;
  /** Newest first. */
  renders: RenderRecord[];
  aiImages: AiImage[];
  /** Oldest first. */
  references: ProjectReference[];
  annotations: Annotation[];
  /** Those of storeys that the model doesn't have now; they come back with them. */
  waitingNotes?: Annotation[];
  ai: AiSettings;
  stageStamps: Partial<Record<StageId, string>>;
  /** When something was changed last of which the stages after this one are made. */
  stageChanges?: Partial<Record<StageId, string>>;
  /** Oldest first. */
  chat: ChatMessage[];
  /** Present exactly when `params.plan3d` is. */
  plan3d?: Plan3DData;
  fit?: StoredFit;
  folder?: FolderRecord;
  schedule?: ScheduleItem[];
}

export interface Floor {
  id: string;
  name: string;
  dxf: DxfModel;
  dxfText?: string;
  interpretation: Interpretation;
  /** Metres, over the ground floor. */
  offset: Point;
  rotationDeg: number;
}

export interface RenderRecord {
  /** "R" and the time in base 36. */
  id: string;
  cameraId: string;
  createdAt: string;
  /** 1 for fast captures. */
  samples: number;
  width: number;
  height: number;
  /** PNG. */
  dataUrl: string;
  critique?: Critique;
  view?: Pose;
}

/** Where a camera stood for a picture, if it is known: it may have been moved since. */
export type Pose = Pick<Camera, "position" | "target" | "fov">;

export interface Critique {
  /** Out of 10. */
  score: number;
  summary: string;
  issues: { severity: string; description: string }[];
  /** Null when the scene needs no change. */
  adjustments?: ScenePatch | null;
  /** The AI model that judged; absent in older files. */
  model?: string;
}

/** A photograph that the image model made of a view. Those of older projects may lack size, camera type and pins. */
export interface AiImage {
  /** "AI" and the time in base 36. */
  id: string;
  sourceRenderId?: string;
  cameraId: string;
  view?: Pose;
  createdAt: string;
  backend: string;
  /** As sent. */
  prompt: string;
  negativePrompt: string;
  settings: Record<string, unknown>;
  width?: number;
  height?: number;
  /** PNG. */
  dataUrl: string;
  /** What the service told, and what the image was made from. */
  notes?: string;
  room?: string;
  cameraType?: CameraType;
  critique?: Critique;
  /** Not to be used as a reference for later images. */
  excluded?: boolean;
  comments?: ImageComment[];
  /** The user's notes as the view saw them. */
  pins?: PromptPin[];
  /** The base render with the numbers of those notes. */
  annotatedDataUrl?: string;
  /** Ids of the earlier images that it was to agree with, in the order in which they were sent. */
  consistencyFrom?: string[];
  /** What the house wore then, as the style sheet names it; older images don't tell. */
  looks?: readonly string[];
  /** Id of the image that it corrects. */
  editedFrom?: string;
  /** Numbers of the notes that a correction took care of. */
  notesHonoured?: number[];
}

/** What the user wants changed in an image. */
export interface ImageComment extends NumberedComment {
  /** "C" and the time in base 36. */
  id: string;
  at: string;
}

/** A photograph or a product page that the AI images follow. */
export interface ProjectReference {
  id: string;
  kind: "image" | "link";
  label: string;
  /** JPEG. */
  dataUrl?: string;
  url?: string;
  title?: string;
  description?: string;
  /** What it applies to: "all", a material slot, a room's name or free text. */
  target: string;
  enabled: boolean;
  createdAt: string;
}

/** Settings of the AI image stage. A boolean that is absent counts as on. */
export interface AiSettings {
  styleSheet: string;
  /** The materials as the sheet names them; absent where the user wrote it. */
  styleLooks?: readonly string[];
  seed: number;
  lockSeed?: boolean;
  negative: string;
  autoSheets?: boolean;
  useConsistency?: boolean;
  surroundings?: SurroundingsSheet;
  rooms?: Record<string, RoomSheet>;
  facades?: FacadeSheets;
  /** Ids of the images that have described each facade. */
  facadeImages?: Partial<Record<keyof FacadeSheets, string[]>>;
  viewBriefs?: Record<string, string>;
  site?: SiteImagery | null;
  sheetPlaceholders?: boolean;
  autoFix?: boolean;
}

export interface ChatMessage {
  role: "user" | "assistant" | "system";
  text: string;
  stage: StageId;
  at: string;
  toolCalls?: ChatToolCall[];
}

/** What the assistant did: a tool of the chat, and the line that told it. */
export interface ChatToolCall {
  name: string;
  input: string;
}

/** What the reading of a project folder found. Those of older projects may lack parts. */
export interface FolderRecord {
  files?: readonly unknown[];
  study?: Partial<FolderStudy>;
  /** A part of the model was traced from a PDF or an image. */
  approximate?: boolean;
  [more: string]: unknown;
}
