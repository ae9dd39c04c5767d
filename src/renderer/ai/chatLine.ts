import type { ChatMessage } from "../../shared/project/project";
import { store } from "../store/store";

/** Adds a line to the conversation, as of now. */
export const chatLine = (line: Omit<ChatMessage, "at">): void =>
  store().pushChat({ ...line, at: new Date().toISOString() });
