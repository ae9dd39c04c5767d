import type { AiRequests } from "../../shared/channels/requests";
import type { Account } from "../account/account";
import type { Settings } from "../settings/settings";
import type { Handlers } from "../shell/handlers";
import type { Shell } from "../shell/shell";
import { getImageSettings, setImageSettings } from "./imageSettings";
import { pickReferenceImages } from "./pickImages";

type Channels = Pick<AiRequests, "image:getSettings" | "image:setSettings" | "refs:pickImages">;

export const imageHandlers = (shell: Shell, settings: Settings, account: Account): Handlers<Channels> => ({
  "image:getSettings": () => getImageSettings(settings, account),
  "image:setSettings": (patch) => setImageSettings(settings, account, patch),
  "refs:pickImages": (options) => pickReferenceImages(shell, options),
});
