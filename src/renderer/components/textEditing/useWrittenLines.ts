import { useEffect, useMemo, useState } from 'react';
import type { TextEdit } from '../../../core/text/edits/textEdit';
import { editedLines } from '../../pdf/editing/pageEditing';
import type { DocumentSource } from '../../pdf/opening/source';
import type { PageFrame } from '../kit/pageLayers/pageFrame';
import type { SetText } from './textRows';

/** What a typed paragraph was last seen with goes on to be seen while its page is drawn. */
const known = new WeakMap<TextEdit, SetText>();

/** Asks for one at a time: of those that were typed meanwhile, only the last. */
function createAsking(source: DocumentSource, pageIndex: number, tell: (written: SetText) => void) {
  let next: TextEdit | undefined;
  let isAsking = false;
  async function ask() {
    isAsking = true;
    while (next) {
      const edit = next;
      next = undefined;
      const lines = await editedLines(source, pageIndex, edit).catch(() => null);
      if (!lines?.length) continue;
      const written = { edit, lines };
      known.set(edit, written);
      tell(written);
    }
    isAsking = false;
  }
  return {
    about(edit: TextEdit) {
      next = edit;
      if (!isAsking) void ask();
    },
    stop() {
      next = undefined;
    },
  };
}

/**
 * The lines that the writer has made of it last: of a text that is typed fast, those of a moment ago, and of one that is
 * opened again, those with which it was closed, as the edit `before`.
 */
export function useWrittenLines(frame: PageFrame, edit: TextEdit, before?: TextEdit): SetText | undefined {
  const {
    source,
    page: { pageIndex },
  } = frame;
  const [written, setWritten] = useState<SetText>();
  const asking = useMemo(() => createAsking(source, pageIndex, setWritten), [source, pageIndex]);
  useEffect(() => asking.stop, [asking]);
  useEffect(() => {
    if (!edit.scan && edit.text && !known.has(edit)) asking.about(edit);
  }, [asking, edit]);
  return known.get(edit) ?? written ?? (before && known.get(before));
}
