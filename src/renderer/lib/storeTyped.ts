/** A field that stores when it is left does so now; the user types on in it. */
export function storeTyped(): void {
  const field = document.activeElement;
  if (!(field instanceof HTMLInputElement || field instanceof HTMLTextAreaElement)) return;
  const { selectionStart, selectionEnd } = field;
  field.blur();
  field.focus({ preventScroll: true });
  // Only texts have one.
  if (selectionStart !== null) field.setSelectionRange(selectionStart, selectionEnd);
}
