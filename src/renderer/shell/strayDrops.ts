/** A browser opens a file that falls beside the places for files, in place of the application and its project. */
export function refuseStrayDrops(): () => void {
  const refuse = (event: DragEvent) => {
    const { dataTransfer: dragged, defaultPrevented: isTaken } = event;
    if (isTaken || !dragged?.types.includes("Files")) return;
    event.preventDefault();
    dragged.dropEffect = "none";
  };
  window.addEventListener("dragover", refuse);
  window.addEventListener("drop", refuse);
  return () => {
    window.removeEventListener("dragover", refuse);
    window.removeEventListener("drop", refuse);
  };
}
