/*
 * Shows the current page and lets it be typed, stepped with the arrow keys or changed by buttons.
 * An editor that is shown takes the place of the view: the number, the count and the jumps of the
 * field are then its own. Pages are counted from 0 in the state and from 1 in the field, so each
 * jump takes one off the typed number.
 */
import { type KeyboardEvent, useState } from 'react';
import { t } from '../../i18n';
import { documentState } from '../../state/document/document';
import { usePageNumbering } from '../../state/document/sourceLists';
import { shownEditor } from '../../state/frame/frame';
import { goTo as goToInView, viewPosition } from '../../state/viewer/viewer';
import { useAppWindow, useSlice } from '../../window/hooks';
import { CommandButton } from '../kit/controls/CommandButton';
import { selectOnEntry } from '../kit/keys/focus';

export function PageNavigation() {
  const app = useAppWindow();
  const editor = useSlice(shownEditor);
  const ofDocument = useSlice(documentState, ({ pages }) => pages.length);
  const inView = useSlice(viewPosition, ({ current }) => current);
  const { current, pageCount: count } = editor ?? { current: inView, pageCount: ofDocument };
  const number = current + 1;
  const { texts } = usePageNumbering();
  // Pages that the editor has added have none yet.
  const label = count === ofDocument ? texts?.[current] : undefined;
  const goTo = (index: number) => (editor ? editor.goTo(index) : goToInView(app, index));
  /** What is typed stands while the page does, so that the field can be emptied on the way to another number. */
  const [draft, setDraft] = useState<{ text: string; at: number } | null>(null);

  function type(text: string) {
    // Only digits count: ` 12 ` gives 12, while an empty field, `3a` and `-1` give 0, which is no
    // page.
    const wanted = /^\d+$/.test(text.trim()) ? Number(text) : 0;
    const exists = wanted >= 1 && wanted <= count;
    // Typing 7 on page 3 of 10 stores 7 as the place, so the text still stands after the jump.
    // Typing 99 stores 3 and jumps nowhere. Once the page is another than the stored one, the
    // field shows the real number again.
    setDraft({ text, at: exists ? wanted : number });
    if (exists) goTo(wanted - 1);
  }
  function takeKey(press: KeyboardEvent<HTMLInputElement>) {
    const step = { ArrowUp: 1, ArrowDown: -1 }[press.key];
    if (step) goTo(current + step);
    else if (press.key === 'Enter' || press.key === 'Escape') press.currentTarget.blur();
    else return;
    // Reached only by the keys handled above. The others return earlier, since digits need the
    // browser's default to be typed at all.
    press.preventDefault();
  }

  return (
    <fieldset aria-label={t('Navigation')}>
      <CommandButton compact command="firstPage" />
      <CommandButton compact command="previousPage" />
      <input
        role="spinbutton"
        inputMode="numeric"
        aria-label={t('Page')}
        aria-valuenow={number}
        aria-valuemin={1}
        aria-valuemax={count}
        style={{ width: `calc(${Math.max(String(count).length, 2)}ch + 14px)` }}
        value={draft?.at === number ? draft.text : number}
        onFocus={selectOnEntry}
        onChange={event => type(event.target.value)}
        onKeyDown={takeKey}
        onBlur={() => setDraft(null)}
      />
      <span>/ {count}</span>
      {label && label !== String(number) && (
        <span className="page-label" title={t('Numéro de page logique (Pages > Numérotation)')}>
          {t('« {label} »', { label })}
        </span>
      )}
      <CommandButton compact command="nextPage" />
      <CommandButton compact command="lastPage" />
    </fieldset>
  );
}
