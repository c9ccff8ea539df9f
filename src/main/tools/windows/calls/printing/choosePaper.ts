/** In tenths of a millimetre. */
type Size = readonly [width: number, length: number];

/** The papers of a printer. */
export interface Papers {
  /** Those that its driver lists. */
  listed: readonly { id: number; size: Size }[];
  /** That of the user's settings. */
  usual: number;
  /** It takes any other size up to this one; 0 when it takes none. */
  largest: Size;
}

/** Papers count as one when they differ by no more. */
const SAME_PAPER = 20;
const UPRIGHT = 1;
const WIDE = 2;

/** For a sheet, as a DEVMODE names it. Without a paper the usual one stays. */
export function choosePaper([width, height]: Size, { listed, usual, largest }: Papers) {
  const [short, long] = [Math.min(width, height), Math.max(width, height)];
  const isWide = width > height;

  /** Of several papers of this size that of the user's settings, or else the plainest. */
  function known(...wanted: Size) {
    const isAlike = (size: Size) => size.every((length, side) => Math.abs(length - (wanted[side] ?? 0)) <= SAME_PAPER);
    const alike = listed.filter(({ size }) => isAlike(size)).map(({ id }) => id);
    return alike.includes(usual) ? usual : alike.sort((a, b) => a - b)[0];
  }
  const upright = known(short, long);
  if (upright !== undefined) return { paper: upright, orientation: isWide ? WIDE : UPRIGHT };
  // Some lie across in the driver's list.
  const across = known(long, short);
  if (across !== undefined) return { paper: across, orientation: isWide ? UPRIGHT : WIDE };

  // A plan on a roll. For a size that its own papers can hold, a printer would wait until somebody brings such paper.
  const hasLarger = listed.some(({ size }) => Math.min(...size) >= short && Math.max(...size) >= long);
  const isTaken = !hasLarger && short <= largest[0] && long <= largest[1];
  return { ...(isTaken && { width: short, length: long }), orientation: isWide ? WIDE : UPRIGHT };
}
