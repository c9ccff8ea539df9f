import { useState } from 'react';
import { chosenPages, type PageChoice } from '../../../../core/pages/pageChoice';
import { bookmarkExtracts } from '../../../../core/pages/splitting/bookmarkExtracts';
import { type BookmarkEntry, partPages, presentLevel } from '../../../../core/pages/splitting/splitPart';
import { t } from '../../../i18n';
import { NO_PAGE_LEFT } from '../arrangePages';
import { type FoundText, textKey } from '../splitting/TextSearch';
import { usePageLook } from '../splitting/usePageLook';
import type { ExtractChoice } from './extractPages';

export type More = 'text' | 'bookmarks';

export interface Extractable {
  pageCount: number;
  /** Pages count from 1 here. The one that the user sees is offered. */
  current: number;
  selected: readonly number[];
  bookmarks?: readonly BookmarkEntry[];
  /** The pages that contain a text. */
  findText?(text: string, caseSensitive: boolean, signal: AbortSignal): Promise<readonly number[]>;
  /** The author of the document lets pages leave it. */
  mayRemove?: boolean;
}

/** What is chosen in the dialog, and which pages and files follow from it. */
export function useExtractChoice({
  pageCount,
  current,
  selected,
  bookmarks = [],
  findText,
  mayRemove = true,
}: Extractable) {
  const [choice, setChoice] = useState<PageChoice<More>>(
    selected.length > 0
      ? { which: 'selected', range: '', parity: 'all' }
      : { which: 'range', range: `${current}`, parity: 'all' },
  );
  const [reversed, setReversed] = useState(false);
  const [removes, setRemoves] = useState(false);
  const [isSeparate, setIsSeparate] = useState(false);
  const [opens, setOpens] = useState(false);
  const [byBookmark, setByBookmark] = useState({ level: 1, filter: '', inFolders: true, index: true });
  const level = presentLevel(bookmarks, byBookmark.level);

  const [question, setQuestion] = useState({ text: '', caseSensitive: false });
  const [answer, setAnswer] = useState<FoundText>();
  const { busy, trouble, look, stop } = usePageLook();

  const inText = choice.which === 'text';
  const found = inText && answer?.key === textKey(question) ? answer.pages : undefined;
  const inBookmarks = choice.which === 'bookmarks';
  const parts = inBookmarks
    ? bookmarkExtracts(pageCount, bookmarks, level, byBookmark.filter, byBookmark.inFolders && level > 1)
    : [];
  const offer = { pageCount, current, selected };
  const typed = chosenPages(choice, offer);
  const chosen = inBookmarks
    ? [...new Set(parts.flatMap(partPages))].sort((a, b) => a - b)
    : inText
      ? (found ?? [])
      : typed.pages;
  const pages = reversed && !inBookmarks ? chosen.toReversed() : chosen;

  const separate = isSeparate && !inBookmarks;
  const open = opens && !separate && !inBookmarks;
  const remove = removes && mayRemove;

  function refusal() {
    if (busy) return t('Recherche…');
    if (inText && !found) return t('Cherchez d’abord le texte.');
    if (pages.length === 0) return typed.refusal;
    return remove && pages.length >= pageCount && NO_PAGE_LEFT;
  }
  function choose(change: Partial<PageChoice<More>>) {
    setChoice({ ...choice, ...change });
    if (change.which && change.which !== 'text') stop();
  }
  function search() {
    choose({ which: 'text' });
    const { text, caseSensitive } = question;
    void look(
      async signal => (await findText?.(text.trim(), caseSensitive, signal)) ?? [],
      pages => setAnswer({ key: textKey(question), pages }),
    );
  }

  return {
    offer,
    choice,
    choose,
    question,
    ask(change: Partial<typeof question>) {
      choose({ which: 'text' });
      setQuestion({ ...question, ...change });
    },
    search,
    busy,
    trouble,
    found,
    inText,
    inBookmarks,
    level,
    byBookmark,
    changeByBookmark: (change: Partial<typeof byBookmark>) => setByBookmark({ ...byBookmark, ...change }),
    parts,
    reversed: reversed && !inBookmarks,
    setReversed,
    remove,
    setRemoves,
    separate,
    setIsSeparate,
    open,
    setOpens,
    refusal: refusal(),
    /** As it is carried out. */
    chosen: {
      pages,
      remove,
      open,
      separate: separate || inBookmarks,
      ...(inBookmarks && { bookmarks: { parts, index: byBookmark.index } }),
    } satisfies ExtractChoice,
  };
}

export type ExtractState = ReturnType<typeof useExtractChoice>;
