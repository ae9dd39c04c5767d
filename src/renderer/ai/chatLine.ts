import type { ChatMessage } from "../../shared/project/project";
import { store } from "../store/store";

/** Adds a line to the conversation, as of now. */
export function chatLine(line: Omit<ChatMessage, "at">): ChatMessage {
  const message = { ...line, at: new Date().toISOString() };
  store().pushChat(message);
  return message;
}
