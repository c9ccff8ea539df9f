import { useEffect, useState } from 'react';
import type { Rect } from '../../../core/geometry/geometry';
import type { TextEdit } from '../../../core/text/edits/textEdit';
import { editBox } from '../../pdf/editing/pageEditing';
import type { PageFrame } from '../kit/pageLayers/pageFrame';
import { whenFound } from '../kit/whenFound';

/** Where the page's edited paragraphs lie, as far as that is known. */
export function useEditedBoxes({ page: { pageIndex, textEdits }, source }: PageFrame) {
  const [boxes, setBoxes] = useState<ReadonlyMap<TextEdit, Rect>>(new Map());
  useEffect(() => {
    const finding = Promise.all(textEdits.map(async edit => [edit, await editBox(source, pageIndex, edit)] as const));
    return whenFound(finding, found =>
      setBoxes(new Map(found.flatMap(([edit, box]) => (box ? [[edit, box] as const] : [])))),
    );
  }, [source, pageIndex, textEdits]);
  return boxes;
}
