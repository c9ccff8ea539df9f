// What was added to a page before the editor was opened can be changed there too: once it is selected, it is a box.
import { useMemo } from 'react';
import type { ExtraBox } from '../../../../core/advancedEditor/additions/advancedExtras';
import { objectBox } from '../../../../core/advancedEditor/layout/objectBox';
import { changePage } from '../../../../core/document/pageList';
import { changeDraft } from '../../../state/advancedEditor/editorUi';
import { documentState } from '../../../state/document/document';
import type { AppWindow } from '../../../window/appWindow';
import { useSlice } from '../../../window/hooks';
import type { PageFrame } from '../../kit/pageLayers/pageFrame';
import { geomOf } from './displayFrame';

export function useEarlierBoxes(frame: PageFrame): readonly ExtraBox[] {
  const { page, source, rotation } = frame;
  const objects = useSlice(documentState, ({ pages }) => pages.find(({ id }) => id === page.id)?.objects);
  // biome-ignore lint/correctness/useExhaustiveDependencies: of the frame, only these count
  return useMemo(
    () => objects?.flatMap(object => objectBox(object, page.id, geomOf(frame)) ?? []) ?? [],
    [objects, page.id, page.size, source, rotation],
  );
}

export const takeUp = (app: AppWindow, box: ExtraBox) =>
  changeDraft(app, (pages, extras) => ({
    pages: changePage(pages, box.page, ({ objects }) => ({ objects: objects.filter(({ id }) => id !== box.id) })),
    additions: { ...extras, boxes: [...extras.boxes, box] },
  }));
