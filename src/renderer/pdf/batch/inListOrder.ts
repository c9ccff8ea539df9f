/** For files that are worked on side by side, of which one may have to wait for those before it in the list. */
export function inListOrder(count: number) {
  const ends = Array.from({ length: count }, () => {
    let end = () => {};
    const ended = new Promise<void>(resolve => {
      end = resolve;
    });
    return { ended, end };
  });
  return {
    whenEnded: async (index: number) => ends[index]?.ended,
    /** All before it. */
    whenItsTurn: async (index: number) => void (await Promise.all(ends.slice(0, index).map(({ ended }) => ended))),
    end: (index: number) => ends[index]?.end(),
  };
}
