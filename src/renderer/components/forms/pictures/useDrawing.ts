import { use, useEffect } from 'react';
import type { Off } from '../../../../shared/signal';
import { answerPicture, drawAnswers, type Showing } from '../../../pdf/answers/answerPictures';
import { distanceFromView, inTurn } from '../../../pdf/drawing/inTurn';
import { afterTyping } from '../../../state/forms/afterTyping';
import type { ChangedWidget } from '../../../state/forms/changedWidgets';
import { PictureHolder } from '../../kit/pages/PageCanvas';

/** So long the pictures of the view are awaited, which will do for a thumbnail. */
const MINOR_DELAY_MS = 500;
const MINOR_RANK = 250;

/** The control of such a box shows no tick: the picture alone does. */
const isTickBox = ({ widget: { type } }: ChangedWidget) => type === 'checkbox' || type === 'radio';

/** Has the answers of a page drawn: those in view first, thumbnails last. Texts are seen in their controls until then. */
export function useDrawing(showing: Showing, changed: readonly ChangedWidget[], scale: number, minor = false) {
  const holder = use(PictureHolder);
  useEffect(() => {
    const seen = changed.filter(({ isSeen }) => isSeen);
    if (seen.length === 0) return;
    const leaving = new AbortController();
    const { signal } = leaving;
    const rank = () => (holder.current ? distanceFromView(holder.current) : 0) + (minor ? MINOR_RANK : 0);
    function draw(wanted: readonly ChangedWidget[]) {
      const isCoarse = (one: ChangedWidget) => {
        const picture = answerPicture(showing, one, scale);
        return picture === undefined || (picture && picture.scale < scale);
      };
      return drawAnswers(showing, minor ? wanted.filter(isCoarse) : wanted, scale, signal);
    }
    const start = (wanted: readonly ChangedWidget[]) =>
      void (rank() ? inTurn(rank, signal, () => draw(wanted)).catch(() => {}) : draw(wanted));
    let stopWaiting: Off | undefined;
    const drawAll = () => {
      stopWaiting = afterTyping(() => start(seen));
    };
    const timer = minor ? setTimeout(drawAll, MINOR_DELAY_MS) : undefined;
    const boxes = minor ? [] : seen.filter(one => isTickBox(one) && answerPicture(showing, one, scale) === undefined);
    if (boxes.length) start(boxes);
    if (!minor) drawAll();
    return () => {
      clearTimeout(timer);
      stopWaiting?.();
      leaving.abort();
    };
  }, [showing, changed, scale, minor, holder]);
}
