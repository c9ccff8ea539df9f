/** Shrinks each face so that it is seen whole in the room of its box. Several may still have to be scrolled. */
export function fitSheets(box: HTMLElement) {
  const { paddingLeft, paddingRight, paddingTop, paddingBottom } = getComputedStyle(box);
  const width = box.clientWidth - Number.parseFloat(paddingLeft) - Number.parseFloat(paddingRight);
  const height = box.clientHeight - Number.parseFloat(paddingTop) - Number.parseFloat(paddingBottom);
  for (const face of box.querySelectorAll('canvas')) {
    const [fullWidth, fullHeight] = [Number(face.dataset.width), Number(face.dataset.height)];
    if (!fullWidth || !fullHeight) continue;
    const scale = Math.min(1, width / fullWidth, height / fullHeight);
    const pixels = (length: number) => `${Math.max(1, Math.floor(length * scale))}px`;
    Object.assign(face.style, { width: pixels(fullWidth), height: pixels(fullHeight) });
  }
}
