interface Followers {
  /** `dx` and `dy` count from the press. */
  move(event: PointerEvent, dx: number, dy: number): void;
  /** Called also when the system takes the pointer away: there is no release then. */
  end?(release?: PointerEvent): void;
}

/** Follows the pointer of a press anywhere in the window, until it is released. The function it gives ends that early. */
export function followPointer(
  press: Pick<PointerEvent, 'pointerId' | 'clientX' | 'clientY'>,
  { move, end }: Followers,
) {
  const following = new AbortController();
  const { pointerId, clientX, clientY } = press;
  const on = (type: 'pointermove' | 'pointerup' | 'pointercancel', listener: (event: PointerEvent) => void) =>
    addEventListener(type, event => event.pointerId === pointerId && listener(event), {
      capture: true,
      signal: following.signal,
    });
  function finish(release?: PointerEvent) {
    if (following.signal.aborted) return;
    following.abort();
    end?.(release);
  }
  on('pointermove', event => move(event, event.clientX - clientX, event.clientY - clientY));
  on('pointerup', finish);
  on('pointercancel', () => finish());
  return () => finish();
}
