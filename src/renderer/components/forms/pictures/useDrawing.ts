import { use, useEffect } from 'react';
import { answerPicture, drawAnswers, type Showing } from '../../../pdf/answers/answerPictures';
import { distanceFromView, inTurn } from '../../../pdf/drawing/inTurn';
import type { ChangedWidget } from '../../../state/forms/changedWidgets';
import { PictureHolder } from '../../kit/PageCanvas';

/** So long the pictures of the view are awaited, which will do for a thumbnail. */
const MINOR_DELAY_MS = 500;
const MINOR_RANK = 250;

/** Has the answers of a page drawn: those in view first, thumbnails last. */
export function useDrawing(showing: Showing, changed: readonly ChangedWidget[], scale: number, minor = false) {
  const holder = use(PictureHolder);
  useEffect(() => {
    const seen = changed.filter(({ isSeen }) => isSeen);
    if (seen.length === 0) return;
    const leaving = new AbortController();
    const { signal } = leaving;
    const rank = () => (holder.current ? distanceFromView(holder.current) : 0) + (minor ? MINOR_RANK : 0);
    function draw() {
      const isCoarse = (one: ChangedWidget) => {
        const picture = answerPicture(showing, one, scale);
        return picture === undefined || (picture && picture.scale < scale);
      };
      return drawAnswers(showing, minor ? seen.filter(isCoarse) : seen, scale, signal);
    }
    const start = () => void (rank() ? inTurn(rank, signal, draw).catch(() => {}) : draw());
    const timer = minor ? setTimeout(start, MINOR_DELAY_MS) : void start();
    return () => {
      clearTimeout(timer);
      leaving.abort();
    };
  }, [showing, changed, scale, minor, holder]);
}
