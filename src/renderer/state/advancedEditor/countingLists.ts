// While a text is typed in the advanced editor, the rest of its list counts on.
import { marksAlone } from '../../../core/advancedEditor/textRules/listOnward';
import type { Pages } from '../../../core/document/pageList';
import { t } from '../../i18n';
import { pageTextBlocks } from '../../pdf/editing/pageEditing';
import type { AppWindow } from '../../window/appWindow';
import { sourceLookup } from '../document/document';
import { textEditing, withEdits } from '../typing/textEditing';
import { say } from './editorUi';
import { type CountedOn, type CountingLists, countedOn, type ParagraphEdit, textNow } from './listItems';
import { noteParagraphs, readParagraphs } from './readParagraphs';
import { holdEditor } from './textFlow';

function tellKept(app: AppWindow, mark: string | undefined) {
  if (mark) say(app, t('Vérifiez la suite de la liste : à partir de « {mark} », les numéros sont restés.', { mark }));
}

/** Where a list goes on on pages that weren't read: what follows there joins the step that was made of `pages`. */
async function countFarther(app: AppWindow, pages: Pages, changed: ParagraphEdit, near: CountedOn) {
  const { pageId, block, edit } = changed;
  let counted = near;
  // While this is set, `goOn` starts no second count and only tells where the numbers stayed.
  app.set(textEditing, { isCounting: true });
  // Each round reads one page, then counts again from the changed paragraph with all that is known
  // by now. A page without a source is noted as having no paragraphs.
  while (counted.unread) {
    const page = counted.unread;
    const source = app.get(sourceLookup)(page.sourceId);
    noteParagraphs(app, page, source ? await pageTextBlocks(source, page.pageIndex) : []);
    counted = countedOn(pages, app.get(readParagraphs), { pageId, block, after: marksAlone(edit.text) }) ?? {
      edits: [],
    };
  }
  app.set(textEditing, { isCounting: false });
  // The farther edits are then dropped as a whole; the message names the mark at which the near
  // count had stopped.
  if (counted.keptFrom) return tellKept(app, near.next);
  const textIn = (pages: Pages, { pageId, block }: Omit<ParagraphEdit, 'edit'>) => {
    const page = pages.find(({ id }) => id === pageId);
    return page && textNow(page, block);
  };
  // The near edits are in the step already: with 3 near and 5 in all, the last 2 remain. This
  // relies on both counts giving them in the same order.
  const far = counted.edits.slice(near.edits.length);
  // The user may have typed on during the reading. Nothing is corrected if the changed paragraph
  // has another text by now, and any other paragraph that differs from `pages` is left alone.
  app.doc.correct(now =>
    textIn(now, changed) === edit.text
      ? withEdits(
          now,
          far.filter(other => textIn(now, other) === textIn(pages, other)),
        )
      : now,
  );
}

function goOn(app: AppWindow, pages: Pages, changed: ParagraphEdit, counted: CountedOn) {
  // What the last step does there isn't done yet.
  if (counted.next && app.get(textEditing).isCounting) tellKept(app, counted.next);
  else if (counted.unread) holdEditor(app, countFarther(app, pages, changed, counted));
  else tellKept(app, counted.keptFrom);
}

export const countingLists: CountingLists = { marksAlone, countedOn, goOn };
