import { withBoxes } from '../../../core/advancedEditor/layout/laidOut';
import type { Pages } from '../../../core/document/pageList';
import { sizeIn } from '../../pdf/opening/source';
import { additions } from '../../state/advancedEditor/editorUi';
import { sourceLookup } from '../../state/document/document';
import { derive } from '../../window/slices';

/** Puts what the editor has added on the pages: as they are shown, copied and saved. */
export const layOut = derive(
  ({ get }) => [get(additions), get(sourceLookup)],
  (extras, source) => (pages: Pages) => withBoxes(pages, extras, page => sizeIn(source(page.sourceId), page)),
);
