import type { TextMark } from '../../../../core/comments/annotation';
import { quadsFromText } from '../../../../core/comments/shape/textQuads';
import type { Point } from '../../../../core/geometry/geometry';
import { piecesOn, wordsUnder } from '../../../pdf/reading/pageWords';
import { clearDrafts, commentDrafts, showDrafts } from '../../../state/comments/commentDrafts';
import { addComment } from '../../../state/comments/comments';
import type { StartGesture } from './gesture';
import { newComment } from './newComment';

/** Marks the text between the press and the release. A quick drag waits for the text of its page. */
export const markText =
  (kind: TextMark['kind']): StartGesture =>
  ({ app, frame }, start) => {
    const { page } = frame;
    const look = newComment(app, kind);
    const reading = piecesOn(frame);
    let pieces: Awaited<typeof reading> | undefined;
    void reading.then(read => {
      pieces = read;
    });
    const markTo = (to: Point): TextMark | undefined => {
      const marked = pieces && quadsFromText(pieces, start, to, frame.rotation);
      return marked && { ...look, kind, ...marked };
    };
    const show = (mark?: TextMark) => showDrafts(app, page.id, mark ? [mark] : []);
    return {
      move: to => show(markTo(to)),
      async end(to) {
        await reading;
        const mark = markTo(to);
        show(mark);
        const contents = mark ? await wordsUnder(frame, mark) : '';
        // Something else may be being drawn by now.
        if (app.get(commentDrafts).comments[0] === mark) clearDrafts(app);
        if (mark) addComment(app, page.id, { ...mark, contents });
      },
    };
  };
