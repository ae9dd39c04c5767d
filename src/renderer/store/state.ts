import type { Annotation, EstablishedLook } from "../../shared/bim/annotation";
import type { StoredFit } from "../../shared/bim/elevations/storedFit";
import type { ParamsPatch } from "../../shared/bim/mergeParams";
import type { BimModel } from "../../shared/bim/model";
import type { BuildParams } from "../../shared/bim/params";
import type { ScheduleItem } from "../../shared/bim/schedule";
import type { DxfModel } from "../../shared/dxf/model";
import type { Point } from "../../shared/geometry/vector";
import type {
  DrawingUnit,
  Interpretation,
  InterpretationOverrides,
  OpeningKind,
} from "../../shared/interpretation/record";
import type { RederivedModel } from "../../shared/meshes/rederive";
import type { Plan3DData } from "../../shared/plan3d/types";
import type {
  AiImage,
  AiSettings,
  ChatMessage,
  Critique,
  Floor,
  FolderRecord,
  ImageComment,
  Project,
  ProjectReference,
  RenderRecord,
} from "../../shared/project/project";
import type { FloorDrawing } from "../../shared/project/readFloor";
import type { StageId } from "../../shared/project/stages";
import type { Storeys } from "../../shared/project/storeysFromSheets";
import type { Camera } from "../../shared/scene/camera";
import type { ScenePatch, SceneSetup } from "../../shared/scene/setup";
import type { SurroundingItem } from "../../shared/scene/surroundings";
import type { ProjectSite, SiteInterpretation } from "../../shared/site/types";
import type { MadePicture } from "./actions/pictureRoom";

/** The open project with the steps back and forward from it. */
export interface Timeline {
  project: Project;
  /** Oldest first. */
  history: readonly Project[];
  /** The next one to redo first. */
  future: readonly Project[];
  /** While a drag or a visit to a field lasts: whether it has its step in the history. */
  gesture: { recorded: boolean } | null;
}

export interface UiState {
  stage: StageId;
  /** How many projects were opened so far: each finds fresh screens. */
  opened: number;
  /** Names the work on the open project for its copies on disk. Opened anew, the same file is another work. */
  work: string;
  /** What a running operation is doing, in Greek. */
  busy: string | null;
  /** Ends it, where that is possible. */
  cancel: (() => void) | null;
  /** Ends it after the step that is under way, and keeps what is done. */
  stop: (() => void) | null;
  error: string | null;
  toast: string | null;
  settingsOpen: boolean;
  helpOpen: boolean;
  guideOpen: boolean;
  historyOpen: boolean;
  termsOpen?: boolean;
  /** Stages whose results are older than something before them. */
  stale: Partial<Record<StageId, boolean>>;
}

export interface StoreState
  extends Timeline,
    SessionActions,
    FloorActions,
    ModelActions,
    LoaderActions,
    SiteActions,
    SceneActions,
    AnnotationActions,
    ResultActions {
  ui: UiState;
}

export interface SessionActions {
  setStage(stage: StageId): void;
  /** `cancel` ends the operation, `stop` ends it early. */
  setBusy(text: string | null, cancel?: () => void, stop?: () => void): void;
  setError(text: string | null): void;
  toast(text: string | null): void;
  openSettings(open: boolean): void;
  openHelp(open: boolean): void;
  openTerms(open: boolean): void;
  openGuide(open: boolean): void;
  openHistory(open: boolean): void;
  newProject(): void;
  /**
   * Takes a record of any version; throws a Greek sentence, and changes nothing, when it is no project. What was kept of a
   * work goes on under its name.
   */
  loadProject(stored: unknown, work?: string): void;
  setProjectName(name: string): void;
  completeStage(stage: StageId): void;
  undo(): void;
  redo(): void;
  /** Everything that is committed until the gesture ends is one step back. */
  beginGesture(): void;
  endGesture(): void;
}

export interface FloorActions {
  /** Throws what the reader throws. */
  loadDxf(text: string, fileName: string, mode?: "replace" | "add"): void;
  /** The same with a drawing that is read already. */
  loadDrawing(drawing: FloorDrawing, mode?: "replace" | "add"): void;
  /** All plans of a sheet or a folder at once, on top of the storeys that are there. */
  loadStoreys(storeys: Storeys): void;
  setActiveFloor(id: string): void;
  updateFloor(id: string, patch: Partial<Floor>): void;
  removeFloor(id: string): void;
  // The next three change the active floor, unless they are told another one.
  setInterpretation(interpretation: Interpretation, floorId?: string): void;
  updateInterpretation(change: (current: Interpretation) => Interpretation, floorId?: string): void;
  updateOverrides(change: (current: InterpretationOverrides) => InterpretationOverrides, floorId?: string): void;
  /** The user's word on the unit of the active drawing, and of all that its file shows at the same scale. */
  setUnit(unit: DrawingUnit): void;
  /** Moves the floor over the ground floor; answers what it did. */
  autoAlignFloor(id: string): string;
}

export interface ModelActions {
  setParams(params: BuildParams): void;
  /** Nested records are merged; a key given as undefined is removed. */
  updateParams(patch: ParamsPatch): void;
  setFit(fit: StoredFit | null): void;
  /** Null when nothing was built; a failure is in the error line. */
  rebuildBim(): BimModel | null;
  /**
   * Storeys and rooms of an imported model, read anew from its geometry; answers lines for the user. Large models are
   * read beside the window: then it takes what was found.
   */
  rederiveImported(read?: RederivedModel): string[];
  /** Imported models only. */
  setOpeningKind(id: string, kind: OpeningKind): OpeningKind | null;
  /** Answers the room's old name. */
  renameSpaceAt(point: Point, name: string, storey?: number): string | null;
}

export interface LoaderActions {
  loadFolderProject(reading: FolderReading): void;
  setFolderRecord(record: FolderRecord): void;
  loadPlan3D(reading: Plan3DReading): void;
  updatePlan3D(data: Plan3DData, floors?: Floor[]): void;
  setPlan3DFloor(id: string): void;
  loadModel(bim: BimModel, source: Exclude<Project["source"], "dxf">, patch: ParamsPatch, fileName: string): void;
}

export interface FolderReading {
  name: string;
  floors: Floor[];
  params: ParamsPatch;
  record: FolderRecord;
  surroundings?: { neighbourhood?: string; items?: SurroundingItem[] } | null;
}

export interface Plan3DReading {
  name: string;
  floors: Floor[];
  activeFloorId: string;
  data: Plan3DData;
}

export interface SiteActions {
  /** Throws what the reader throws. */
  loadSite(text: string, fileName: string): void;
  loadSiteModel(dxf: DxfModel, fileName: string, interpretation: SiteInterpretation): void;
  updateSite(patch: Partial<ProjectSite>): void;
  updateSiteInterpretation(change: (current: SiteInterpretation) => SiteInterpretation): void;
  /** Answers where the building stands now. */
  autoAnchorSite(): string;
  removeSite(): void;
}

export interface SceneActions {
  /** Makes the setup on first use; null without a model. */
  ensureScene(): SceneSetup | null;
  setScene(setup: SceneSetup): void;
  patchScene(patch: ScenePatch): void;
  /** Answers a line for each camera whose type was wrong. */
  normalizeSceneCameras(): string[];
  setCameraSemantics(id: string, patch: Partial<Pick<Camera, "type" | "room" | "typeLocked">>): void;
}

export interface AnnotationActions {
  addAnnotation(storey: number, position: Point, text: string): Annotation | null;
  addObject(storey: number, position: Point, kind: string, text: string): Annotation | null;
  updateAnnotation(id: string, patch: Partial<Annotation>): void;
  removeAnnotation(id: string): void;
  /** Those that a room's sheet had placed make room for the new ones, in no step, as the sheet itself. */
  replaceSheetAnnotations(room: string, annotations: Annotation[]): void;
  setAnnotationEstablished(id: string, look: EstablishedLook | null): void;
}

export interface ResultActions {
  // Both answer the oldest pictures, which had to make room; a toast has named them.
  addRender(render: RenderRecord): MadePicture[];
  addAiImage(image: AiImage): MadePicture[];
  attachCritique(id: string, critique: Critique): void;
  removeRender(id: string): void;
  attachAiCritique(id: string, critique: Critique): void;
  setAiImageExcluded(id: string, excluded: boolean): void;
  removeAiImage(id: string): void;
  setImageComments(id: string, comments: ImageComment[]): void;
  addReferences(references: ProjectReference[]): void;
  updateReference(id: string, patch: Partial<ProjectReference>): void;
  removeReference(id: string): void;
  setSchedule(schedule: ScheduleItem[]): void;
  // What the user types and what is said leaves no step, and none takes it along.
  setAi(patch: Partial<AiSettings>): void;
  /** The same in a step, with the notes that go along. */
  changeAi(patch: Partial<AiSettings>, annotations?: Annotation[]): void;
  pushChat(message: ChatMessage): void;
  /** These messages go along with the last step, back and forward. */
  tieChat(messages: readonly ChatMessage[]): void;
  clearChat(): void;
}
