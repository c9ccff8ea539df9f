/*
 * Lays covers over what changed fields have shown before, and above them the pictures of their
 * present answers. usePictures tells which widgets have changed and which pictures exist,
 * useDrawing asks for the pictures, and a change of their version brings another render that finds
 * them. noteDrawn then enters the finished ones in the state. A picture is shown either by its own
 * Answer or in the shared canvas of JoinedAnswers, never by both.
 */
import './AnswerPictures.css';
import { use, useEffect } from 'react';
import { bringsAnswer, type FormWidget, isNew } from '../../../../core/forms/formWidget';
import type { LayerProps } from '../../../layers';
import { holdAnswers } from '../../../pdf/answers/answerPictures';
import type { AnnotationPicture } from '../../../pdf/drawing/drawAnnotation';
import { MissingInPicture } from '../../../state/comments/shownComments';
import { afterTyping } from '../../../state/forms/afterTyping';
import { forms, widgetsInFile } from '../../../state/forms/forms';
import { useAppWindow, useSlice } from '../../../window/hooks';
import { usePageFrame, useSteadyFrame } from '../../kit/pageLayers/pageFrame';
import { usePixelRatio } from '../../kit/pages/usePixelRatio';
import { Answer } from './Answer';
import { canJoin, JoinedAnswers } from './JoinedAnswers';
import { noteDrawn, noteEmptyLooks } from './noteLooks';
import { OldAnswer } from './OldAnswer';
import { usePictures } from './picturedAnswers';
import { useDrawing } from './useDrawing';
import { usePointedFields } from './usePointedFields';

/** The answers that the page's picture does not show. They lie below its comments. */
export default function AnswerPictures({ widgets, ...layer }: LayerProps & { widgets: readonly FormWidget[] }) {
  const frame = useSteadyFrame(usePageFrame(layer));
  const { changed, showing, scale, pictures } = usePictures(layer);
  const missing = use(MissingInPicture);
  const app = useAppWindow();
  const pixelRatio = usePixelRatio();
  const { minor } = layer;

  useEffect(() => holdAnswers(showing, changed), [showing, changed]);
  useDrawing(showing, changed, scale, minor);
  // Without a frame, pointing at a minor layer finds no field, so nothing is drawn ahead there.
  usePointedFields(minor ? undefined : frame, widgets, changed, showing, scale);
  // What afterTyping returns is the effect's cleanup: a newer list of pictures withdraws the wait
  // of the former one.
  useEffect(() => afterTyping(() => noteDrawn(app, pictures)), [app, pictures]);
  const { source, pageIndex } = showing;
  // noteEmptyLooks knows a list by its identity, so the same array must come back for an unchanged
  // file and page.
  const inFile = useSlice(forms, ({ read }) => widgetsInFile(read, source, pageIndex));
  useEffect(
    () => void noteEmptyLooks(app, source, pageIndex, inFile).catch(console.error),
    [app, source, pageIndex, inFile],
  );

  // This return has to stay below the hooks, which React needs in the same order with each render.
  if (!frame || changed.length === 0) return null;
  const drawn = pictures.filter(({ picture }) => picture);
  // More than 16 pictures are joined if the page is small enough: 800 by 1000 at a pixel ratio of
  // 1 makes 800,000 pixels and passes, at a ratio of 2 it makes 3,200,000 and does not.
  const joins = canJoin(drawn.length, frame, pixelRatio);
  // One canvas blends with the page in one way, so a picture with another blend mode keeps an
  // element of its own.
  const isJoined = (picture: AnnotationPicture | null | undefined) => joins && picture?.blendMode === 'normal';
  const joined = pictures.flatMap(({ picture, isSeen }) => (isSeen && picture && isJoined(picture) ? picture : []));
  // A cover lies where the file has the field, not where it has been moved to. New fields need
  // none, nor do those that the page's picture lacks already.
  return (
    <div className="answer-pictures">
      {changed.map(
        ({ widget, isSeen, isCovered }) =>
          !isCovered &&
          !isNew(widget) &&
          (!isSeen || bringsAnswer(widget)) &&
          !missing.includes(widget.id) && (
            <OldAnswer
              key={widget.id}
              frame={frame}
              rect={widget.record?.read?.rect ?? widget.rect}
              isGone={!isSeen || !!widget.record}
            />
          ),
      )}
      {pictures.map(
        ({ widget, answer, isSeen, picture }) =>
          isSeen && (
            <Answer
              key={widget.id}
              frame={frame}
              widget={widget}
              answer={answer}
              picture={picture}
              isJoined={isJoined(picture)}
            />
          ),
      )}
      {joined.length > 0 && <JoinedAnswers frame={frame} pictures={joined} />}
    </div>
  );
}
