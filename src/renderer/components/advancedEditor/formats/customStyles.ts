/*
 * Creates, changes and deletes the user's own styles. Starting or editing one puts it in a slice
 * and opens the dialog, which later calls the save. Saving writes the list of styles and, for a
 * style that was known before, brings the paragraphs marked with it up to date. Changes to the
 * list go through one function that starts from the stored list and checks that the result was
 * stored.
 */
import { extraId, frameKey } from '../../../../core/advancedEditor/additions/advancedExtras';
import { type CustomStyle, parseCustomStyles } from '../../../../core/advancedEditor/textRules/customStyles';
import { toHalf } from '../../../../core/advancedEditor/textRules/paragraphStyles';
import { compact } from '../../../../shared/compact';
import { t } from '../../../i18n';
import { editOf, makeEdit, pageTextBlocks } from '../../../pdf/editing/pageEditing';
import { advancedPrefs, loadAdvancedPrefs } from '../../../state/advancedEditor/advancedPrefs';
import { additions, changeDraft, editorUi, say } from '../../../state/advancedEditor/editorUi';
import { documentState, sourceLookup } from '../../../state/document/document';
import { looksOf } from '../../../state/typing/letterLooks';
import { textEditing, withEdit } from '../../../state/typing/textEditing';
import { finishTyping } from '../../../state/typing/typing';
import type { AppWindow } from '../../../window/appWindow';
import { defineSlice } from '../../../window/slices';
import { openParagraph } from '../../textEditing/openParagraph';
import { inCustomStyle, markOf } from './applyStyle';
import { alignOf, presentParagraph } from './presentParagraph';

/** The style of the dialog. */
export const styleEditing = defineSlice({ style: null as CustomStyle | null });

export function editStyle(app: AppWindow, style: CustomStyle) {
  // Set before the dialog opens, because the dialog reads this slice only at its first render.
  app.set(styleEditing, { style });
  app.set(editorUi, { dialog: 'style' });
}

/** From what the paragraph looks like that one is in. Nothing is kept until it is saved. */
export function newStyle(app: AppWindow) {
  // The number is the count plus one, so with two styles the proposal is number 3. It is only a
  // proposal: styles are told apart by id, not by name.
  const name = t('Mon style {n}', { n: app.get(advancedPrefs).styles.length + 1 });
  editStyle(app, { id: extraId('style'), name, ...lookOfParagraph(app) });
}

function lookOfParagraph(app: AppWindow): Partial<CustomStyle> {
  const paragraph = app.get(presentParagraph);
  // Without a present paragraph the new style has just its id and name.
  if (!paragraph) return {};
  const { edit, block } = paragraph;
  // The first stretch of letters stands for the whole paragraph. Where it has no size of its own,
  // the printed size is used.
  const { family, size = block.fontSize, bold, italic, underline, color } = looksOf(edit, block)[0]?.style ?? {};
  const { indent, rightIndent, firstIndent, spaceBefore, spaceAfter, lineHeight } = edit.style ?? {};
  const align = alignOf(paragraph);
  // Plain values are turned into undefined so that the style does not name them: flags that are
  // off, indents and spaces of 0, left alignment, and a colour with no part above 0.01. A heading
  // in bold with no indent thus yields bold but no indent.
  return compact({
    family,
    size: toHalf(size),
    bold: bold || undefined,
    italic: italic || undefined,
    underline: underline || undefined,
    color: color?.some(part => part > 0.01) ? color : undefined,
    align: align === 'left' ? undefined : align,
    indent: indent || undefined,
    rightIndent: rightIndent || undefined,
    firstIndent,
    spaceBefore: spaceBefore || undefined,
    spaceAfter: spaceAfter || undefined,
    lineHeight: lineHeight || undefined,
  }) as Partial<CustomStyle>;
}

/** Kept on the workstation. All paragraphs that have it follow, wherever they are in the document. */
export async function saveStyle(app: AppWindow, style: CustomStyle) {
  const { name } = style;
  // Has to be read before the list changes, since afterwards the style is in it either way.
  const isKnown = app.get(advancedPrefs).styles.some(({ id }) => id === style.id);
  // Replaced in place if the stored list has it, which keeps the order, and appended otherwise,
  // for example when another tab has deleted it meanwhile.
  const isKept = changeStyles(app, styles =>
    styles.some(({ id }) => id === style.id)
      ? styles.map(old => (old.id === style.id ? style : old))
      : [...styles, style],
  );
  // Runs even if storing failed, so the open document still follows the change. A style saved for
  // the first time has no paragraphs yet.
  if (isKnown) await restyleAll(app, style);
  if (!isKept)
    say(app, t('Cela n’a pas pu être gardé : la place réservée aux réglages d’Ostrel PDF est pleine ou fermée.'));
  else if (isKnown) say(app, t('Style « {name} » modifié.', { name }));
  else say(app, t('Style « {name} » créé : il est gardé pour les prochaines sessions (volet Styles).', { name }));
}

/** Starts from what is stored now, since other tabs add styles too. Answers whether the result is stored. */
function changeStyles(app: AppWindow, change: (styles: readonly CustomStyle[]) => readonly CustomStyle[]) {
  // The changed list is parsed before it is set, so the comparison below sets parsed styles
  // against what is read back.
  const styles = parseCustomStyles(change(loadAdvancedPrefs().styles));
  app.set(advancedPrefs, { styles });
  // Reads the list again instead of trusting the write, which can fail when the storage is full or
  // closed. Setting the slice succeeds in that case, so the styles still serve this session.
  return JSON.stringify(loadAdvancedPrefs().styles) === JSON.stringify(styles);
}

/** As one step. */
async function restyleAll(app: AppWindow, style: CustomStyle) {
  // Remembered before typing is finished, because finishing may clear it and the paragraph is to
  // be reopened at the end.
  const { typed } = app.get(textEditing);
  // Ends typing first, so that what was typed is part of the edits that get restyled.
  finishTyping(app);
  const { pages } = app.get(documentState);
  const hasStyle = (key: string) => app.get(additions).paragraphs[key]?.style === markOf(style);
  // The keys begin with the page id and a colon, which lets the next step read the text of just
  // those pages that have such a paragraph.
  const keys = Object.keys(app.get(additions).paragraphs).filter(hasStyle);
  const found = await Promise.all(
    pages
      .filter(({ id }) => keys.some(key => key.startsWith(`${id}:`)))
      .map(async ({ id, sourceId, pageIndex }) => {
        const source = app.get(sourceLookup)(sourceId);
        // A page whose source is not found contributes no blocks.
        const blocks = source ? await pageTextBlocks(source, pageIndex) : [];
        // The key is rebuilt from page and block and checked again, since the page holds other
        // paragraphs as well.
        return blocks.filter(block => hasStyle(frameKey(id, block))).map(block => ({ pageId: id, block }));
      }),
  );
  // One change to the draft covers all paragraphs found. The reduce passes the pages on from
  // paragraph to paragraph, so that several edits on one page build on each other.
  changeDraft(app, pages => ({
    pages: found.flat().reduce((pages, { pageId, block }) => {
      const page = pages.find(({ id }) => id === pageId);
      // Reading the text took time, and the page may have been removed since.
      if (!page) return pages;
      return withEdit(
        pages,
        pageId,
        inCustomStyle(app, pageId, makeEdit(block, editOf(page, block), {}), block, style),
        block,
      );
    }, pages),
  }));
  // Reopens the paragraph that was being typed in, unless one is open already.
  if (typed && !app.get(textEditing).typed) openParagraph(app, typed.pageId, typed.block);
}

/** What its paragraphs look like stays. */
export const deleteStyle = (app: AppWindow, style: CustomStyle) =>
  changeStyles(app, styles => styles.filter(({ id }) => id !== style.id));
