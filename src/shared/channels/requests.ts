/*
 * Declares, as types alone, the requests that the page sends to the host, in seven groups that one
 * interface joins. Each member's key is the channel's name, its parameters are the arguments and
 * its return type is the bare result, without a promise. Three kinds of value need more than one
 * packed message: a `Blob` in an answer is replaced by a `StoredAnswer` that the page fetches, and
 * `TextPieces` in an argument follow on the channel `PIECES`. Null in a result type is an ordinary
 * answer that callers have to handle.
 */
import type { ChatRequest, ChatResult } from "../ai/chat";
import type { ElevationFit, FitElevationsRequest } from "../ai/elevationFit";
import type { StudyFolderRequest } from "../ai/folderStudy";
import type {
  ArtDirectRequest,
  CritiqueRequest,
  ExtractedSheet,
  ExtractSheetRequest,
  GeneratedImage,
  ImageGenerateRequest,
  ImagePrompt,
  ImagePromptRequest,
  ImageSettings,
  LinkPreview,
  PickedImage,
  PickImagesOptions,
} from "../ai/images";
import type {
  CheckPlanRequest,
  FurnishRoomsRequest,
  FurnitureNaming,
  InterpretRequest,
  MapSheetsRequest,
  NameFurnitureRequest,
  PlanCheck,
  ReviewWallsRequest,
  RoomFurnishing,
  SheetMap,
  TracePlanRequest,
} from "../ai/planReading";
import type {
  AnalyseSiteRequest,
  ReadSiteRequest,
  SatelliteRequest,
  SiteContext,
  SiteReading,
  StaticMapImage,
} from "../ai/site";
import type { Interpretation } from "../interpretation/record";
import type { FetchOptions } from "../library/downloadSelection";
import type { Resolution } from "../library/libraryMaterial";
import type { Critique, Project } from "../project/project";
import type { AutosaveInfo, ProjectSummary } from "../project/snapshot";
import type { PlanTrace, WallReview } from "../reading/plan/planTrace";
import type { FolderStudy } from "../reading/study/records";
import type { SceneSetup } from "../scene/setup";
import type { FolderRead } from "./folder";
import type {
  CatalogResult,
  DiskFree,
  FetchStatus,
  LibraryHdri,
  LibraryModel,
  LibrarySummary,
  TextureSet,
} from "./library";
import type {
  AccountStatus,
  ClaudeSettings,
  CreditsSummary,
  DrawingFile,
  Engine,
  FileFilter,
  HdriFile,
  OpenedModel,
  Preferences,
  PriceTable,
  SnapshotMeta,
  TermsStatus,
  TestResult,
  TextFile,
  UsageTotals,
} from "./records";
import type { TextPieces } from "./textPieces";

/**
 * A project may go as `TextPieces`, so that its whole text never has to exist as one string; the
 * exports take finished strings. Binary data come as base64 because `pack` sends only strings as
 * they are: a byte array would become a JSON record with a key for every byte. `dxf:readPath` has
 * no null in its result, unlike `dxf:open`, since the caller already names the path.
 */
export interface FileRequests {
  "dxf:open"(): DrawingFile | null;
  "dxf:readPath"(path: string): DrawingFile;
  "dwg:converter"(): string | null;
  "model:open"(): OpenedModel | null;
  "files:openText"(title: string, extensions: string[]): TextFile | null;
  "project:save"(project: Project | TextPieces, suggestedName: string): string | null;
  /** The project's text, as stored. */
  "project:open"(): Blob | null;
  "project:exportText"(text: string, defaultName: string, filters?: FileFilter[]): string | null;
  "project:exportBinary"(base64: string, defaultName: string, filters?: FileFilter[]): string | null;
  "project:exportObj"(obj: string, mtl: string, defaultName: string): string | null;
}

/**
 * Both modes of `folder:pick` answer with a list, which fits `folder:read` as it is. The type has
 * no null, so a caller has to reckon with an empty list.
 */
export interface FolderRequests {
  "folder:pick"(mode: "files" | "folder"): string[];
  "folder:read"(paths: string[]): FolderRead;
}

/**
 * The compiler doesn't tie `summary` to the form of the project: pieces without a summary pass the
 * check, so the caller has to see to it. Copies are listed and cleared by project id but read and
 * removed by `file`. Only `snap:readAutosave` can answer null; `snap:read` promises a `Blob` for
 * the file it is given.
 */
export interface SnapshotRequests {
  // The record, or its JSON text with a summary: the text is written as it comes.
  "snap:autosave"(project: Project | TextPieces, summary?: ProjectSummary): { at: string; size: number };
  "snap:autosaveInfo"(): AutosaveInfo | null;
  /** The newest copy, or that of a work (`workOf`). */
  "snap:readAutosave"(work?: string): Blob | null;
  "snap:clearAutosave"(): void;
  "snap:add"(project: Project | TextPieces, label: string, stage?: string, summary?: ProjectSummary): SnapshotMeta;
  "snap:list"(projectId: string): SnapshotMeta[];
  "snap:read"(file: string): Blob;
  "snap:remove"(file: string): void;
  "snap:clear"(projectId: string): void;
}

/**
 * Preferences are strings throughout, so a number or a switch has to be turned into text before
 * `prefs:set` and back after `prefs:get`. `prefs:set` takes only the keys that change, yet answers
 * with the whole map, and `terms:accept` answers with the new status, so the page needs no second
 * request after either.
 */
export interface ApplicationRequests {
  "terms:status"(): TermsStatus;
  "terms:accept"(): TermsStatus;
  "prefs:get"(): Preferences;
  /** An empty or absent value removes the key; answers the whole map. */
  "prefs:set"(patch: Record<string, string | null | undefined>): Preferences;
  "prefs:pickFile"(title: string, extensions: string[]): string | null;
  "usage:get"(): UsageTotals;
  "usage:reset"(): void;
  "usage:setPricing"(table?: PriceTable): void;
  "app:version"(): string;
  "app:openExternal"(address: string): void;
  /** The window doesn't close or reload after all: the user has something to read there. */
  "app:stay"(): void;
  "app:trelvixLink"(key: string, campaign: string, content?: string): string;
}

/**
 * `account:verifyLogin` takes the address again beside the code, and `account:startLogin` returns
 * no id for the attempt: the page has to keep the address between the two calls. What a call has
 * cost isn't asked for here; it arrives unasked as the push `account:charge`.
 */
export interface AccountRequests {
  "account:startLogin"(email: string): { sent: boolean; message: string };
  "account:verifyLogin"(email: string, code: string): AccountStatus;
  "account:logout"(): void;
  "account:status"(): AccountStatus;
  "account:setApiBase"(address: string): void;
  "account:credits"(): CreditsSummary | null;
  "account:buy"(pack?: string, campaign?: string): string;
}

/**
 * `claude:setModels` takes both names, so whoever changes one passes the other along unchanged.
 * `image:setSettings` accepts just the two fields picked from `ImageSettings`; another field in a
 * literal patch doesn't compile. The tests and `site:satelliteAvailable` answer with `ok` and a
 * message, so a failure can arrive as a value to show and not only as an error.
 */
export interface AiRequests {
  "claude:getSettings"(): ClaudeSettings;
  "claude:setModels"(model: string, interpretModel: string): void;
  "claude:setEngine"(engine: Engine): void;
  "claude:test"(): TestResult;
  "claude:interpret"(request: InterpretRequest): Interpretation;
  "claude:artDirect"(request: ArtDirectRequest): SceneSetup;
  "claude:critique"(request: CritiqueRequest): Critique;
  "claude:extractSheet"(request: ExtractSheetRequest): ExtractedSheet;
  "claude:chat"(request: ChatRequest): ChatResult;
  "claude:imagePrompt"(request: ImagePromptRequest): ImagePrompt;
  "claude:analyseSite"(request: AnalyseSiteRequest): SiteContext;
  "claude:studyFolder"(request: StudyFolderRequest): FolderStudy;
  "claude:tracePlan"(request: TracePlanRequest): PlanTrace;
  "claude:mapSheets"(request: MapSheetsRequest): SheetMap;
  "claude:readSite"(request: ReadSiteRequest): SiteReading;
  "claude:reviewWalls"(request: ReviewWallsRequest): WallReview;
  "claude:nameFurniture"(request: NameFurnitureRequest): FurnitureNaming;
  "claude:checkPlan"(request: CheckPlanRequest): PlanCheck;
  "claude:furnishRooms"(request: FurnishRoomsRequest): RoomFurnishing;
  "claude:fitElevations"(request: FitElevationsRequest): ElevationFit;
  "image:getSettings"(): ImageSettings;
  /** An empty value brings the default back. */
  "image:setSettings"(patch: Partial<Pick<ImageSettings, "openaiModel" | "openaiQuality">>): ImageSettings;
  "image:test"(backend?: string): TestResult;
  "image:generate"(request: ImageGenerateRequest): GeneratedImage;
  "site:fetchSatellite"(place: SatelliteRequest): StaticMapImage;
  "site:satelliteAvailable"(): { ok: boolean; message: string };
  "refs:pickImages"(options?: PickImagesOptions): PickedImage[];
  "refs:fetchLink"(address: string): LinkPreview;
}

/**
 * Starting, cancelling and asking for a fetch all answer with a `FetchStatus`, the same record
 * that the push `library:fetchProgress` carries, so one handler on the page can serve all four.
 * `library:setFolder` accepts null but still answers with a string. `hdri:read` may answer null
 * even though the caller gave a path.
 */
export interface LibraryRequests {
  "textures:list"(): TextureSet[];
  "textures:pickFolder"(): string | null;
  "textures:getFolder"(): string;
  "textures:load"(path: string, maxSide?: number): string;
  "hdri:open"(): HdriFile | null;
  "hdri:read"(path: string): HdriFile | null;
  "library:catalog"(force?: boolean): CatalogResult;
  "library:install"(key: string, resolution?: Resolution): TextureSet;
  "library:installed"(): Record<string, string>;
  "library:bundled"(): LibrarySummary;
  "library:pickFolder"(): string | null;
  "library:setFolder"(path: string | null): string;
  "library:fetchAll"(options?: Partial<FetchOptions>): FetchStatus;
  "library:fetchCancel"(): FetchStatus;
  "library:fetchStatus"(): FetchStatus;
  "library:diskFree"(): DiskFree;
  "library:hdris"(): LibraryHdri[];
  "library:models"(): LibraryModel[];
  /** Base64 GLB. */
  "library:model"(id: string): string;
}

/**
 * THE table of what the page can ask of the host: channel name → arguments and result.
 * Host, bridge and page are all checked against it.
 */
export interface Requests
  extends FileRequests,
    FolderRequests,
    SnapshotRequests,
    ApplicationRequests,
    AccountRequests,
    AiRequests,
    LibraryRequests {}

/**
 * Follows the table by itself: a request added to one of the seven groups is a valid channel at
 * once, while a new group counts only after `Requests` extends it.
 */
export type RequestChannel = keyof Requests;
