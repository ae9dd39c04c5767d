import type { Camera } from "../scene/camera";
import type { AiImage, Project, RenderRecord } from "./project";

type Picture = RenderRecord | AiImage;

/** Ids of cameras; those of older projects may belong to none that is still there. */
const CAMERA_ID = /^(?:(?:int|ext|plan|cam)-[\w-]*|aerial)$/;

/** What a picture shows: pictures of a view that has gone keep its name in place of its id. */
export function viewTitle({ cameraId }: Picture, cameras: readonly Camera[] = []): string | undefined {
  const camera = cameras.find(({ id }) => id === cameraId);
  return camera?.name ?? (CAMERA_ID.test(cameraId) ? undefined : cameraId || undefined);
}

/** Says of a picture that the house may look otherwise by now. */
export function ageOf({ createdAt }: Picture, { source, stageStamps }: Project): string {
  if (createdAt >= (stageStamps.import ?? "")) return "";
  return `πριν από το τελευταίο ${source === "dxf" ? "σχέδιο" : "μοντέλο"}`;
}
