import { contextBridge, ipcRenderer, webUtils } from "electron";

/** All that the page gets of Electron: texts to and from the host, and the path of a dropped file. */
const wire = {
  request: (message: string): Promise<string> => ipcRenderer.invoke("tirva", message),
  listen: (listener: (message: string) => void): void => {
    ipcRenderer.on("tirva", (_event, message: string) => listener(message));
  },
  pathOf: (file: File): string => webUtils.getPathForFile(file),
};
export type ElectronWire = typeof wire;

contextBridge.exposeInMainWorld("tirvaWire", wire);
