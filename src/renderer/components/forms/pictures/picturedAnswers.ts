import { use, useCallback, useMemo, useSyncExternalStore } from 'react';
import { answerAt, type FormValue, isSameAnswer } from '../../../../core/forms/formValue';
import type { FormWidget } from '../../../../core/forms/formWidget';
import { totalRotation } from '../../../../core/geometry/pageSize';
import type { LayerProps } from '../../../layers';
import {
  answerPicture,
  answerPicturesVersion,
  onAnswerPictures,
  type Showing,
} from '../../../pdf/answers/answerPictures';
import { useLook } from '../../../pdf/drawing/look';
import { sizeIn } from '../../../pdf/opening/source';
import { MissingInPicture } from '../../../state/comments/shownComments';
import { documentState } from '../../../state/document/document';
import { drawnAnswers, useChangedWidgets } from '../../../state/forms/changedWidgets';
import { useSlice } from '../../../window/hooks';
import { usePageFrame, useSteadyFrame } from '../../kit/pageLayers/pageFrame';
import { PictureHolder } from '../../kit/pages/PageCanvas';
import { usePixelRatio } from '../../kit/pages/usePixelRatio';
import { useNearFields } from './nearFields';

function useShowing({ page, source }: LayerProps): Showing {
  const { pageIndex, rotation } = page;
  const look = useLook();
  const size = sizeIn(source, page);
  return useMemo(
    () => ({
      source,
      pageIndex,
      rotation: size ? totalRotation(size, rotation) : rotation,
      box: page.size?.view,
      look,
    }),
    [source, pageIndex, rotation, page.size, size, look],
  );
}

/**
 * The answers of a page that its own picture does not show, and their pictures as far as they are there. Of thousands only
 * those in the middle of the view get one.
 */
export function usePictures(layer: LayerProps) {
  const all = useChangedWidgets(layer.page);
  const widgets = useMemo(() => all.map(({ widget }) => widget), [all]);
  const near = useNearFields(useSteadyFrame(usePageFrame(layer)), widgets, use(PictureHolder));
  const changed = useMemo(() => (near ? near.flatMap(at => all[at] ?? []) : all), [all, near]);
  const showing = useShowing(layer);
  const scale = layer.scale * usePixelRatio();
  const version = useSyncExternalStore(onAnswerPictures, answerPicturesVersion);
  // biome-ignore lint/correctness/useExhaustiveDependencies: the version stands for the pictures
  const pictures = useMemo(
    () => changed.map(one => ({ ...one, picture: one.isSeen ? answerPicture(showing, one, scale) : undefined })),
    [changed, showing, scale, version],
  );
  return { all: widgets, changed, showing, scale, pictures };
}

/**
 * For the controls of a page: whether the present answer of a widget is seen without them, in a picture of its own or in
 * that of the page; and the picture of another answer, if there is one already.
 */
export function usePicturedAnswers(layer: LayerProps) {
  const { all, pictures, showing, scale } = usePictures(layer);
  const missing = use(MissingInPicture);
  const hidden = useMemo(() => new Set([...missing, ...all.map(({ id }) => id)]), [missing, all]);
  const present = useSlice(documentState, ({ extras }) => extras.formValues);
  const seen = useSlice(drawnAnswers);
  const pictureOf = useCallback(
    (widget: FormWidget, answer: FormValue) =>
      answerPicture(showing, { widget, answer, isSeen: true, isLeftOut: false }, scale),
    [showing, scale],
  );
  const isPictured = useMemo(() => {
    const drawn = new Set(pictures.flatMap(({ picture, widget }) => (picture ? widget.id : [])));
    const isSeen = (name: string) => present === seen || isSameAnswer(answerAt(present, name), answerAt(seen, name));
    return ({ id, name }: FormWidget) => isSeen(name) && (drawn.has(id) || !hidden.has(id));
  }, [pictures, hidden, present, seen]);
  return { isPictured, pictureOf };
}
