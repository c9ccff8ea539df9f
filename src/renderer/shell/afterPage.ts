/** Listens to events of the window after every listener of the page, even those added later. */
export function afterPage<Type extends keyof WindowEventMap>(
  type: Type,
  listener: (event: WindowEventMap[Type]) => void,
) {
  const goLast = () => {
    removeEventListener(type, listener);
    addEventListener(type, listener);
  };
  addEventListener(type, goLast, true);
}
