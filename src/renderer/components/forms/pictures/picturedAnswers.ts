import { use, useMemo, useSyncExternalStore } from 'react';
import { totalRotation } from '../../../../core/document/pageSize';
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
import { useChangedWidgets } from '../../../state/forms/changedWidgets';
import { useFormWidgets } from '../../../state/forms/formWidgets';
import { usePixelRatio } from '../../kit/usePixelRatio';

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

/** The answers of a page that its own picture does not show, and their pictures as far as they are there. */
export function usePictures(layer: LayerProps) {
  const changed = useChangedWidgets(layer.page);
  const showing = useShowing(layer);
  const scale = layer.scale * usePixelRatio();
  const version = useSyncExternalStore(onAnswerPictures, answerPicturesVersion);
  // biome-ignore lint/correctness/useExhaustiveDependencies: the version stands for the pictures
  const pictures = useMemo(
    () => changed.map(one => ({ ...one, picture: one.isSeen ? answerPicture(showing, one, scale) : undefined })),
    [changed, showing, scale, version],
  );
  return { changed, showing, scale, pictures };
}

const NONE: ReadonlySet<string> = new Set();

/**
 * For the controls of a page: the ids of the widgets whose present answer is seen without them, in a picture of its own
 * or in that of the page.
 */
export function usePicturedAnswers(layer: LayerProps): ReadonlySet<string> {
  const { pictures } = usePictures(layer);
  const widgets = useFormWidgets(layer.page);
  const missing = use(MissingInPicture);
  const ids = useMemo(() => {
    const hidden = new Set([...missing, ...pictures.map(({ widget }) => widget.id)]);
    const unchanged = widgets?.filter(({ id }) => !hidden.has(id)) ?? [];
    const drawn = pictures.flatMap(({ picture, widget }) => (picture ? [widget] : []));
    return [...unchanged, ...drawn].map(({ id }) => id).join(' ');
  }, [widgets, missing, pictures]);
  return useMemo(() => (ids ? new Set(ids.split(' ')) : NONE), [ids]);
}
