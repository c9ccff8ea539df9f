/*
 * Builds the entries of the context menu for the text of a page from the offers it is given.
 * Entries about the text share the selection that was passed in and are disabled without one.
 * Redaction alone asks all pages anew for what is selected, since a selection may run over several
 * of them.
 */
import { type MarkKind, type TextProposal, textMark } from '../../../core/comments/textMarks';
import type { PageRef } from '../../../core/document/pageRef';
import { t } from '../../i18n';
import type { AnnotationUi } from '../../state/comments/annotationUi';
import type { EditUi } from '../../state/editUi';
import type { MenuEntry } from '../kit/menus/Menu';
import { clearSelection, oneLine, type SelectedText, shortText } from '../kit/pageText/selectedText';
import { selectedOnPages } from './selectedPages';

/** What the features offer for selected text. The menu leaves out what is absent. */
export interface TextOffers {
  comments: Pick<AnnotationUi, 'author' | 'add' | 'type' | 'requestEdit'>;
  edit: Pick<EditUi, 'tool' | 'addRedactions' | 'linkSelection' | 'bookmarkSelection' | 'searchText'>;
}

interface TextMenu extends TextOffers {
  page: PageRef;
  selected?: SelectedText;
  mayCopy: boolean;
  /** For what takes the text of all pages of the selection. */
  takeWhole(label: string, take: () => void): void;
  propose(kind: TextProposal['kind'], selected: SelectedText): void;
  editText?(): void;
  selectAll(): void;
}

/** Null is a separating line. */
export function textMenu({ page, selected, comments, edit, propose, editText, ...menu }: TextMenu) {
  const { add, requestEdit, author } = comments;
  const { addRedactions, linkSelection, bookmarkSelection, searchText } = edit;
  // An entry that needs selected text: it stays in the menu but disabled when there is none, and
  // otherwise hands the selection to `act`.
  const onText = (label: string, act: (selected: SelectedText) => unknown): MenuEntry => ({
    label,
    disabled: !selected,
    onClick: () => selected && act(selected),
  });

  // Adds the mark and clears the selection. The id is returned so that the caller can open the new
  // comment for editing.
  function mark(kind: MarkKind, selected: SelectedText) {
    const comment = textMark(author, kind, selected, selected.text);
    add(page, comment);
    clearSelection();
    return comment.id;
  }
  // All of it: half a sentence that stays would tell the other half.
  const redact = () =>
    menu.takeWhole(t('Caviarder'), () => {
      // The pages are asked inside the callback, when `takeWhole` runs it, and before the
      // selection is cleared: afterwards they would have nothing to tell.
      addRedactions?.(selectedOnPages());
      clearSelection();
    });
  // `execCommand` returns false when it could not copy; then the text read for the menu is written
  // to the clipboard instead.
  const copy = ({ text }: SelectedText) => document.execCommand('copy') || navigator.clipboard.writeText(text);
  const search = selected ? t('Rechercher « {text} »', { text: shortText(selected.text) }) : t('Rechercher');

  const commenting = [
    null,
    onText(t('Surligner'), selected => mark('highlight', selected)),
    onText(t('Souligner'), selected => mark('underline', selected)),
    onText(t('Barrer'), selected => mark('strikeout', selected)),
    onText(t('Ajouter une note au texte…'), selected => {
      // `mark` hands the text on to the comment. Emptied here, the highlight keeps its place
      // without carrying the selected words.
      const id = mark('highlight', { ...selected, text: '' });
      requestEdit(page.id, id);
    }),
    null,
    onText(t('Proposer un remplacement…'), selected => propose('replace', selected)),
    onText(t('Proposer une insertion après…'), selected => propose('insert', selected)),
    onText(t('Proposer une suppression'), selected => propose('delete', selected)),
  ];
  // An absent offer leaves undefined in its place. The line before link, bookmark and search is
  // drawn only if at least one of them is offered. Where copying is forbidden, the last `disabled`
  // overrides that of `onText`, so the entry stays visible with its reason.
  return [
    menu.mayCopy
      ? onText(t('Copier (Ctrl+C)'), copy)
      : { ...onText(t('Copier (interdit par l’auteur)'), copy), disabled: true },
    ...commenting,
    addRedactions && onText(t('Caviarder'), redact),
    (linkSelection ?? bookmarkSelection ?? searchText) && null,
    linkSelection && onText(t('Créer un lien…'), ({ lines }) => linkSelection(page, lines)),
    bookmarkSelection && onText(t('Ajouter un signet'), () => bookmarkSelection()),
    searchText && onText(search, ({ text }) => searchText(oneLine(text))),
    null,
    editText && { label: t('Modifier le texte'), onClick: editText },
    { label: t('Sélectionner le texte de la page'), onClick: menu.selectAll },
  ];
}
