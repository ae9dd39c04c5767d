import type { Settings } from "../settings/settings";
import { apiBase, originOf } from "./backendAddress";

const TOKEN = "trelvixToken";
/** Of the server that issued the token: no other one gets it. */
const TOKEN_ORIGIN = "trelvixTokenOrigin";

export interface Session {
  /** Where the backend is; throws for an address that a login must not be sent to. */
  apiBase(): string;
  /** Null while logged out, and while another server is set than the one that the user logged in to. */
  accountToken(): string | null;
  begin(token: string): Promise<void>;
  end(): Promise<void>;
}

export async function openSession(settings: Settings): Promise<Session> {
  const base = () => apiBase(settings.getPrefs().trelvixApiBase);
  const origin = () => {
    try {
      return originOf(base());
    } catch {
      return null;
    }
  };
  // Earlier versions kept no issuer: theirs is the server in use at the first start of this one.
  if (settings.getSecret(TOKEN) && !settings.getSecret(TOKEN_ORIGIN)) {
    await settings.setSecret(TOKEN_ORIGIN, origin()).catch(() => {});
  }
  return {
    apiBase: base,
    accountToken() {
      const issuer = settings.getSecret(TOKEN_ORIGIN);
      return issuer && issuer === origin() ? settings.getSecret(TOKEN) : null;
    },
    begin: (token) => settings.setSecrets({ [TOKEN]: token, [TOKEN_ORIGIN]: origin() }),
    end: () => settings.setSecrets({ [TOKEN]: null, [TOKEN_ORIGIN]: null }),
  };
}
