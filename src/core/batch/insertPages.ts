import { clamp } from '../../shared/clamp';
import { t } from '../i18n';

/** Pages that come into every file. */
export interface BatchInsert {
  name: string;
  /** Of a PDF that anyone can open. */
  bytes: Uint8Array;
  pageCount: number;
  position: 'start' | 'end' | 'after';
  /** From 1, for "after". */
  after: number;
}

type Place = Pick<BatchInsert, 'position' | 'after'>;

/** Before which page they come, from 0. A shorter file gets them at its end. */
export function insertionIndex({ position, after }: Place, pageCount: number): number {
  if (position === 'start') return 0;
  return position === 'end' ? pageCount : clamp(Math.round(after), 0, pageCount);
}

export function describeInsert({ name, pageCount, position, after }: BatchInsert): string {
  const places = { start: t('au début'), end: t('à la fin'), after: t('après la page {n}', { n: after }) };
  return t('{count} page(s) de « {name} » {where}', { count: pageCount, name, where: places[position] });
}
