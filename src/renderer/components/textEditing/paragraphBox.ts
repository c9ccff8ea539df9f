import type { ComponentType, ReactNode } from 'react';
import { authorRights } from '../../state/document/protection';
import type { CopiedClause } from '../../state/typing/clauseClipboard';
import { clauseWith, copyClause, looksInParagraph } from '../../state/typing/copiedClause';
import { restoreDeleted, textEditing } from '../../state/typing/textEditing';
import type { Span } from '../../state/typing/typedHistory';
import type { AppWindow } from '../../window/appWindow';
import type { BoxText } from '../kit/typedBox/followBox';
import { leaveByKey } from '../kit/typedBox/leaveByKey';
import { openNext } from './openNext';
import { joinLines } from './pastedLines';
import { deletedWith, selectText, withOwnMark } from './selectToReplace';
import { typedField } from './typedField';
import { formatTyped, hasFormat, selectTyped, stepBack, typedLook, typeLetters } from './typeParagraph';

/** Without empty lines. */
const asParagraph = (text: string) =>
  joinLines(text.replace(/\r\n?/g, '\n').replace(/^\s*\n|\n\s*$/g, '')).replace(/\s*\n\s*/g, '\n');

/** Before the space with which the line ends: what is typed there belongs to its last word. */
function moveToLineEnd(isSelecting: boolean) {
  const selection = getSelection();
  const how = isSelecting ? 'extend' : 'move';
  selection?.modify(how, 'forward', 'lineboundary');
  const { focusNode, focusOffset = 0 } = selection ?? {};
  const row = focusNode?.parentElement?.closest('.typed-paragraph > div');
  const isSpace = focusNode instanceof Text && focusNode.data.charAt(focusOffset - 1) === ' ';
  if (isSpace && row?.nextElementSibling) selection?.modify(how, 'backward', 'character');
}

export interface MenuEntriesProps {
  /** Draws one that closes the menu, then acts. */
  entry(label: string, act: () => unknown): ReactNode;
}

/** What differs from one place to another where paragraphs are typed. */
export interface TypingHabits {
  /** A text from elsewhere as it joins the paragraph. */
  pasted(text: string): string;
  /** What comes into the text when these letters are typed after it. */
  typed?(app: AppWindow, before: string, letters: string): string;
  /** Letters have come into the text at its caret. */
  entered?(app: AppWindow): void;
  /** A part of the text has been copied, and may be cut next. */
  copied?(app: AppWindow, part: Span): void;
  /** What was copied from a paragraph has come into the text. */
  brought?(app: AppWindow, clause: CopiedClause, at: number): void;
  /** A part of the text is to go. Answers whether that was done here. */
  struck?(app: AppWindow, part: Span): boolean;
  /** Answers whether the key was one of its own. */
  takeKey(app: AppWindow, press: KeyboardEvent): boolean;
  /** What was typed can be given up, until the typing ends. */
  canGiveUp: boolean;
  /** Further entries of the text's menu. */
  MenuEntries?: ComponentType<MenuEntriesProps>;
}

/** Single paragraphs are corrected. */
export const CORRECTING: TypingHabits = {
  pasted: asParagraph,
  takeKey(app, press) {
    const { key, shiftKey, ctrlKey, altKey } = press;
    if (key === 'Enter' && ctrlKey && !press.isComposing) restoreDeleted(app);
    if (ctrlKey || altKey || key !== 'Tab') return leaveByKey(app, press);
    press.preventDefault();
    void openNext(app, shiftKey ? -1 : 1);
    return true;
  },
  canGiveUp: true,
};

/** In the place of a part of the paragraph that is being typed. */
export function pasteText(app: AppWindow, habits: TypingHabits, span: Span, data: string, selects = false) {
  const present = app.get(textEditing).typed?.history.present;
  if (!present) return;
  const clause = clauseWith(app, data);
  // On a scan, nothing pasted is raised: what is copied has signs for that.
  const copied = clause && (present.edit.scan ? data.replaceAll('\r', '') : clause.text);
  const text = copied ?? habits.pasted(data);
  const place = withOwnMark(present.edit.text, span, text);
  typeLetters(app, place, text, selects, clause && looksInParagraph(clause));
  if (clause) habits.brought?.(app, clause, place[0]);
}

/** The paragraph that is being typed, as the text of its box. */
export function paragraphBox(app: AppWindow, habits = CORRECTING): BoxText {
  const present = () => app.get(textEditing).typed?.history.present;
  return {
    present() {
      const { edit, selected } = present() ?? {};
      return edit && selected && { text: edit.text, selected };
    },
    select: selected => selectTyped(app, selected),
    deleted(span) {
      const box = typedField();
      // The lines of a scan stay where they are.
      return box && !present()?.edit.scan ? deletedWith(box, span) : span;
    },
    type(span, text) {
      if (!text && habits.struck?.(app, span)) return;
      const before = habits.typed && present()?.edit.text.slice(0, span[0]);
      typeLetters(app, span, habits.typed?.(app, before ?? '', text) ?? text);
      habits.entered?.(app);
    },
    paste(span, data) {
      pasteText(app, habits, span, data.getData('text/plain'));
    },
    copy([start, end], data) {
      if (!app.get(authorRights).copying) return data.clearData();
      data.setData('text/plain', copyClause(app, [start, end]));
      habits.copied?.(app, [start, end]);
    },
    toggle(format) {
      const { typed } = app.get(textEditing);
      if (!typed) return;
      if (format === 'sup' || format === 'sub') {
        const script = format === 'sup' ? 'super' : 'sub';
        return formatTyped(app, { script: typedLook(typed).script === script ? undefined : script });
      }
      formatTyped(app, { [format]: !hasFormat(typed, format) });
    },
    step: step => stepBack(app, step),
    takeKey(press) {
      const { key, shiftKey, ctrlKey, altKey } = press;
      if (ctrlKey && !altKey && !shiftKey && key.toLowerCase() === 'a') {
        selectText(press.currentTarget as HTMLElement);
        press.preventDefault();
        return true;
      }
      if (key !== 'End' || ctrlKey || altKey) return habits.takeKey(app, press);
      moveToLineEnd(shiftKey);
      press.preventDefault();
      return true;
    },
  };
}
