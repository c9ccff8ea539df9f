import { type MouseEvent, useRef } from 'react';

const QUICK_MS = 1000;

/**
 * For buttons that put a row of a list elsewhere: it has then gone from under the pointer, and the next click there still
 * means it. Gives the row that a click means.
 */
export function useRowMoves<Row>() {
  const last = useRef<{ row: Row; by: number; time: number; x: number; y: number }>(null);
  return (row: Row, by: 1 | -1, { timeStamp: time, clientX: x, clientY: y, detail }: MouseEvent) => {
    const before = last.current;
    const isNext = detail > 0 && before?.by === by && before.x === x && before.y === y && time - before.time < QUICK_MS;
    const meant = isNext ? before.row : row;
    last.current = { row: meant, by, time, x, y };
    return meant;
  };
}
