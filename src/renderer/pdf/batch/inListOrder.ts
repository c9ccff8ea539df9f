/** For files that are worked on side by side: what each may have to know of those before it in the list. */
export function inListOrder(count: number) {
  const ends = Array.from({ length: count }, () => {
    let end = (_pages: number) => {};
    const ended = new Promise<number>(resolve => {
      end = resolve;
    });
    return { ended, end };
  });
  const before = [Promise.resolve(0)];
  for (const { ended } of ends)
    before.push(Promise.all([before.at(-1), ended]).then(([sum = 0, pages]) => sum + pages));

  return {
    /** Once all before it have ended: how many pages they have numbered. */
    pagesBefore: async (index: number) => (await before[index]) ?? 0,
    whenEnded: async (index: number) => void (await ends[index]?.ended),
    end: (index: number, pages = 0) => ends[index]?.end(pages),
  };
}
