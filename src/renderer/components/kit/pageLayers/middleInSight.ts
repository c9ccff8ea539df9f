/** In pixels of the window, the middle of what is seen of a page or of a layer over it; of all where nothing is. */
export function middleInSight(element: Element) {
  const box = element.getBoundingClientRect();
  const view = element.closest('.viewer')?.getBoundingClientRect() ?? box;
  const middle = (from: number, to: number, viewFrom: number, viewTo: number) =>
    to <= viewFrom || from >= viewTo ? (from + to) / 2 : (Math.max(from, viewFrom) + Math.min(to, viewTo)) / 2;
  return {
    clientX: middle(box.left, box.right, view.left, view.right),
    clientY: middle(box.top, box.bottom, view.top, view.bottom),
  };
}
