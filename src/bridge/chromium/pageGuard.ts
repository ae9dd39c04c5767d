/** The window shows this page and nothing else; what leads elsewhere opens in the system's browser. */
export function keepPageInWindow(openInBrowser: (address: string) => void): void {
  window.open = (address) => {
    if (address) openInBrowser(String(address));
    return null;
  };
  const followLink = (event: MouseEvent) => {
    const link = event.composedPath().find((node) => node instanceof HTMLAnchorElement);
    if (!link || link.download || (link.target !== "_blank" && link.origin === location.origin)) return;
    event.preventDefault();
    openInBrowser(link.href);
  };
  addEventListener("click", followLink);
  addEventListener("auxclick", followLink);
  navigation.addEventListener("navigate", (event) => {
    if (new URL(event.destination.url).origin !== location.origin && event.cancelable) event.preventDefault();
  });

  // A file dropped beside the drop zone would replace the page.
  const refuse = (event: DragEvent) => event.preventDefault();
  addEventListener("dragover", refuse);
  addEventListener("drop", refuse);

  // The browser's own menu offers to leave the page or to print it; in a text it offers copy and paste.
  addEventListener("contextmenu", (event) => {
    const [target] = event.composedPath();
    const isText = target instanceof HTMLInputElement || target instanceof HTMLTextAreaElement;
    if (!isText && getSelection()?.isCollapsed !== false) event.preventDefault();
  });
}
