import { extraId, type TextBox } from '../../../../core/advancedEditor/additions/advancedExtras';
import { PAPER_SIZES } from '../../../../core/advancedEditor/additions/paper';
import { insertPages } from '../../../../core/document/pageList';
import type { PageRef } from '../../../../core/document/pageRef';
import type { Size } from '../../../../core/geometry/geometry';
import { t } from '../../../i18n';
import { anchorPage, changeDraft, editorUi, say } from '../../../state/advancedEditor/editorUi';
import { showInEditor } from '../../../state/advancedEditor/editorView';
import { showSettling, textEditing, withEdit } from '../../../state/typing/textEditing';
import { listFonts, textStyles } from '../../../state/typing/textStyles';
import { finishTyping } from '../../../state/typing/typing';
import type { AppWindow } from '../../../window/appWindow';
import { returnToText } from '../../kit/typedBox/takeFocus';
import { replaceLetters } from '../../textEditing/letterLooks';
import { openBox, selectInBox } from '../objects/typeBox';
import { sheetOf } from './paper';
import { takenText } from './takenText';

type NewPage = 'break' | 'blank' | 'section';

const SAID = {
  break: t('Nouvelle page ajoutée après la page courante.'),
  blank: t('Page blanche A4 ajoutée après la page courante.'),
  section: t(
    'Saut de section : nouvelle section à partir de la page ajoutée (En-tête / pied et Format de papier peuvent lui être propres).',
  ),
};
const SAID_OF_TEXT = {
  break: t('Saut de page : le texte après le curseur est passé sur la nouvelle page (zone de texte).'),
  section: t(
    'Saut de section : nouvelle section à partir de la page ajoutée ; le texte après le curseur y est passé (zone de texte).',
  ),
};

/** After the current page. Of the paragraph that is being typed, a break takes along what stands after the caret. */
export const insertPage = (app: AppWindow, kind: NewPage) =>
  app.run(t('pages ajoutées'), async app => {
    const typed = kind === 'blank' ? null : app.get(textEditing).typed;
    // What has been typed is a step of its own.
    finishTyping(app);
    const pageId = typed?.pageId ?? app.get(anchorPage)?.id;
    const size = kind === 'blank' ? PAPER_SIZES[0] : sheetOf(app, pageId);
    const [page] = await blankPage(app, size);
    if (!page) return;

    let taken: Omit<TextBox, 'id' | 'page'> | undefined;
    if (typed) {
      const { edit, selected } = typed.history.present;
      await listFonts(app);
      taken = await takenText(edit, typed.block, selected[1], size, app.get(textStyles).installed);
    }
    const box = taken && { ...taken, id: extraId('text'), page: page.id };
    const cut = typed && box && withoutEnd(typed.history.present, typed.block);
    if (cut) showSettling(app, typed.pageId, typed.block, cut);
    changeDraft(app, (pages, extras) => ({
      pages: insertPages(
        cut ? withEdit(pages, typed.pageId, cut, typed.block) : pages,
        pages.findIndex(({ id }) => id === pageId) + 1 || pages.length,
        [page],
      ),
      additions: {
        ...extras,
        pages: [...extras.pages, { id: page.id, ...(kind === 'section' && { section: true as const }) }],
        ...(box && { boxes: [...extras.boxes, box] }),
      },
    }));
    app.set(editorUi, { pageId: page.id, box: null, cell: null });
    if (box) {
      openBox(app, box.id);
      selectInBox(app, [0, 0]);
    }
    setTimeout(() => {
      showInEditor(app, page.id);
      returnToText();
    });
    say(app, box && kind !== 'blank' ? SAID_OF_TEXT[kind] : SAID[kind]);
  });

async function blankPage(app: AppWindow, { width, height }: Size): Promise<readonly PageRef[]> {
  const { createBlankPdf } = await import('../../../../core/pages/createBlankPdf');
  const { pages } = await app.doc.load([{ name: t('Page blanche'), bytes: await createBlankPdf(width, height) }]);
  return pages;
}

type Typed = NonNullable<ReturnType<typeof textEditing.load>['typed']>;

function withoutEnd({ edit, selected: [, end] }: Typed['history']['present'], block: Typed['block']) {
  const start = edit.text.slice(0, end).trimEnd().length;
  return replaceLetters(edit, block, [start, edit.text.length], '');
}
