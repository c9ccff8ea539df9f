/** Lets files in as long as they fit, and at least one. Each then tells how many bytes it holds; at its end, none. */
export function createRoom(size: number) {
  const waiting: (() => void)[] = [];
  let used = 0;
  return async function enter(bytes: number) {
    while (used > 0 && used + bytes > size) await new Promise<void>(resolve => waiting.push(resolve));
    let held = bytes;
    used += held;
    return (now: number) => {
      used += now - held;
      held = now;
      for (const goOn of waiting.splice(0)) goOn();
    };
  };
}
