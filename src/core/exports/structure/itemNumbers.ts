import type { ParagraphBlock } from './exportStructure';

/** The number before an item, and nothing where it has none. A list may go on over pages: each counts by itself. */
export type ItemNumbers = (block: Pick<ParagraphBlock, 'role' | 'list' | 'start'>) => number | undefined;

export function itemNumbers(): ItemNumbers {
  const last = new Map<string, number>();
  return ({ role, list = '', start = 1 }) => {
    if (role !== 'ol') return undefined;
    const number = (last.get(list) ?? start - 1) + 1;
    last.set(list, number);
    return number;
  };
}

const BULLETS = ['•', '◦', '▪'];

/** The sign before an item without a number, by its level. */
export const bulletOf = (level = 0) => BULLETS[level % BULLETS.length] as string;
