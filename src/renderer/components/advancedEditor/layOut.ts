import { withBox, withBoxes } from '../../../core/advancedEditor/layout/laidOut';
import type { Pages } from '../../../core/document/pageList';
import { sizeIn } from '../../pdf/opening/source';
import { typedBox } from '../../state/advancedEditor/boxInHand';
import { additions } from '../../state/advancedEditor/editorUi';
import { sourceLookup } from '../../state/document/document';
import { derive } from '../../window/slices';

/** Puts what the editor has added on the pages: as they are shown, copied and saved. */
export const layOut = derive(
  ({ get }) => [get(additions), get(sourceLookup)],
  (extras, source) =>
    remembered((pages: Pages) => withBoxes(pages, extras, page => sizeIn(source(page.sourceId), page))),
);

/** The same, with the text box that is being typed. No letter lays out the whole document. */
export const written = derive(
  ({ get }) => [get(layOut), get(typedBox), get(sourceLookup)],
  (layOut, typed, source) => (pages: Pages) =>
    typed ? withBox(layOut(pages), typed, page => sizeIn(source(page.sourceId), page)) : layOut(pages),
);

/** Its last answer stands for as long as it is asked about the same pages. */
function remembered(layOut: (pages: Pages) => Pages) {
  let last: { pages: Pages; laidOut: Pages } | undefined;
  return (pages: Pages) => {
    if (last?.pages !== pages) last = { pages, laidOut: layOut(pages) };
    return last.laidOut;
  };
}
