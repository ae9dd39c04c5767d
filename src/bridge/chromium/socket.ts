import { joinFrames, pack, sendInFrames, unpack } from "../../shared/channels/wire";
import { subscriptions } from "../subscriptions";
import type { Transport } from "../transport";

/** The host closes with this code when another page has taken this one's place. */
const REPLACED = 4000;
const RETRY_MS = 300;

/** Requests over one socket. A cut line, as after the computer slept, is joined again; its open requests fail. */
export function openSocket(): Transport {
  const waiting = new Map<unknown, { resolve(value: unknown): void; reject(error: Error): void }>();
  const { listen, tell } = subscriptions();
  let lastId = 0;
  let socket = connect();

  function connect(): WebSocket {
    const opened = new WebSocket(`ws://${location.host}/~/socket`);
    const join = joinFrames((message) => receive(unpack(message)));
    opened.onmessage = ({ data }) => join(data);
    opened.onclose = ({ code }) => {
      for (const { reject } of waiting.values()) reject(new Error("Η σύνδεση με την εφαρμογή διακόπηκε."));
      waiting.clear();
      if (code !== REPLACED) setTimeout(() => (socket = connect()), RETRY_MS);
    };
    return opened;
  }

  function receive([id, ...rest]: unknown[]): void {
    if (id === 0) {
      const [channel, payload] = rest;
      tell(channel as string, payload);
      return;
    }
    const [ok, value] = rest;
    const request = waiting.get(id);
    waiting.delete(id);
    if (ok) request?.resolve(value);
    else request?.reject(new Error(value as string));
  }

  /** Null when the line stands, so that a request goes out at once: a page that is closing has no later. */
  const connecting = (): Promise<unknown> | null => {
    if (socket.readyState === WebSocket.OPEN) return null;
    const current = socket;
    return new Promise((resolve, reject) => {
      const failed = () => reject(new Error("Η εφαρμογή δεν απαντά. Άνοιξέ την ξανά."));
      if (current.readyState !== WebSocket.CONNECTING) failed();
      current.addEventListener("open", resolve);
      current.addEventListener("close", failed);
    });
  };

  return {
    async request(channel, args) {
      const wait = connecting();
      if (wait) await wait;
      const id = ++lastId;
      const message = pack([id, channel, ...args]);
      return new Promise((resolve, reject) => {
        waiting.set(id, { resolve, reject });
        sendInFrames(message, (frame) => socket.send(frame));
      });
    },
    listen,
    pathOf: keepDropped,
  };
}

const kept = new WeakMap<File, string>();

/** A browser hides the paths of dropped files, so the host takes a copy; the page waits, as its answer must be at hand. */
function keepDropped(file: File): string {
  const known = kept.get(file);
  if (known !== undefined) return known;
  const request = new XMLHttpRequest();
  request.open("POST", `/~/dropped?${new URLSearchParams({ name: file.name, drop: currentDrop })}`, false);
  request.send(file);
  const path = request.status === 200 ? request.responseText : "";
  kept.set(file, path);
  return path;
}

/** Files that were dropped together lie together: a drawing finds its neighbours. */
let currentDrop = "0";
addEventListener("drop", (event) => (currentDrop = String(Math.round(event.timeStamp))), { capture: true });
