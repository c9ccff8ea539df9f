// Text that was copied from a paragraph. The clipboard of the system has its letters alone: how they look is kept here.
import type { LeavingNote } from '../../../core/advancedEditor/layout/continuation';
import { compact } from '../../../shared/compact';
import type { AppWindow } from '../../window/appWindow';
import { defineSlice } from '../../window/slices';
import { shareCopies } from '../storage/shareCopies';
import type { LetterLooks } from './letterLooks';

export interface CopiedClause {
  /** Names this copy in all tabs. */
  id: string;
  text: string;
  looks: LetterLooks;
  /** It comes from an added text, and not from a paragraph of a page. */
  isAdded?: true;
  /** The id of its page; nothing where it comes from another tab. */
  from?: string;
  /** The footnotes to which it refers, and where. Until they have been read it only seems to refer to some. */
  notes?: readonly CopiedNote[] | 'unread';
  /** It has been pasted with its notes in another tab. */
  isElsewhere?: true;
}

export interface CopiedNote {
  at: number;
  note: LeavingNote;
}

export const clauseClipboard = defineSlice({ clause: null as CopiedClause | null });

/** Makes one clipboard for all tabs. Other documents don't have its fonts. */
export const shareClause = (app: AppWindow) =>
  shareCopies(app, {
    channel: 'ostrel-pdf.copied-clause',
    state: clauseClipboard,
    copiesIn: ({ clause }) => clause,
    isEmpty: clause => !clause,
    tell: clause => clause && { ...clause, looks: clause.looks.map(withoutFont), from: undefined },
    // Other tabs tell this one of its own copy, too.
    hear(clause) {
      const { clause: own } = app.get(clauseClipboard);
      const isOwn = clause && own?.from && own.id === clause.id;
      return { clause: isOwn ? compact({ ...own, isElsewhere: clause.isElsewhere }) : clause && compact(clause) };
    },
  });

const withoutFont = ({ style: { fontName: _, ...style }, ...part }: LetterLooks[number]): LetterLooks[number] => ({
  ...part,
  style: { ...style, baseFont: '', fontKey: '' },
});
