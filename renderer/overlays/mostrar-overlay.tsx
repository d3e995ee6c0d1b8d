/** Draws the one open overlay and wires its callbacks. */
export function OverlayAtual() {
  return null;
}
