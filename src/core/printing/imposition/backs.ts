import type { ImpositionOptions, Turning } from '../printLayout';

/** Whether its sheets have something to print on their backs. */
export function isTwoSided({ kind, duplex, repeatMode = 'simple' }: ImpositionOptions): boolean {
  if (kind === 'booklet') return true;
  return kind === 'repeat' ? repeatMode !== 'simple' : Boolean(duplex);
}

export function turningOf({ kind, bookletPrint, repeatMode }: ImpositionOptions): Turning {
  const mode = kind === 'booklet' ? bookletPrint : kind === 'repeat' ? repeatMode : undefined;
  return mode === 'duplexTumble' || mode === 'tumble' ? 'headlong' : 'sideways';
}
