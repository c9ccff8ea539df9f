import { Fragment } from 'react';
import type { SpelledWord } from '../../../bridge/spelling';
import { t } from '../../i18n';
import { authorRights } from '../../state/document/protection';
import { spellMenu } from '../../state/spelling/spellMenu';
import { restoreDeleted, type TypedParagraph, textEditing } from '../../state/typing/textEditing';
import { finishTyping, giveUpTyping } from '../../state/typing/typing';
import { useAppWindow, useSlice } from '../../window/hooks';
import { PlacedMenu } from '../kit/menus/Menu';
import { ON_ITS_OWN } from '../kit/typedBox/onItsOwn';
import { changeCase } from './changeCase';
import { pasteText, type TypingHabits } from './paragraphBox';
import { selectText } from './selectToReplace';
import { typedField } from './typedField';
import { typeLetters } from './typeParagraph';

const SYMBOLS = '€|°|« | »|—|–|’|œ|Œ|É|È|À|Ç|§|n°|…|×|±|²'.split('|');

/** As many as the menu of other fields shows. */
const SUGGESTIONS = 6;

interface MenuProps {
  x: number;
  y: number;
  /** The misspelt word that was pressed. */
  spelled: SpelledWord | null;
  typed: TypedParagraph;
  habits: TypingHabits;
  onClose(): void;
}

/** Of the text that is being typed, which keeps the focus and its selection. */
export function EditorMenu({ x, y, spelled, typed, habits, onClose }: MenuProps) {
  const app = useAppWindow();
  const { copying } = useSlice(authorRights);
  const speller = useSlice(spellMenu).menu;
  const { edit, selected } = typed.history.present;
  const part = edit.text.slice(...selected);
  const put = (text: string) => typeLetters(app, selected, text, true);
  /** In the place of what is selected by then: the clipboard takes a moment to answer. */
  async function paste() {
    const text = await navigator.clipboard.readText();
    const { selected } = app.get(textEditing).typed?.history.present ?? {};
    if (selected) pasteText(app, habits, selected, text, true);
  }

  function confirm() {
    restoreDeleted(app);
    finishTyping(app);
  }

  const entry = (label: string, act: () => unknown, disabled = false) => (
    <button
      type="button"
      role="menuitem"
      tabIndex={-1}
      disabled={disabled}
      onClick={() => {
        onClose();
        act();
      }}
    >
      <span>{label}</span>
    </button>
  );
  const onPart = (label: string, act: () => unknown) => entry(label, act, !part);
  return (
    <PlacedMenu x={x} y={y} onClose={onClose} {...ON_ITS_OWN} onMouseDown={event => event.preventDefault()}>
      {spelled && (
        <>
          {spelled.suggestions.slice(0, SUGGESTIONS).map(word => (
            <Fragment key={word}>{entry(word, () => speller?.replace(word))}</Fragment>
          ))}
          {!spelled.suggestions.length && entry(t('Aucune suggestion'), () => {}, true)}
          {entry(t('Ajouter au dictionnaire'), () => speller?.add())}
          <hr />
        </>
      )}
      {entry(t('Couper'), () => document.execCommand('cut'), !part || !copying)}
      {entry(
        copying ? t('Copier') : t('Copier (interdit par l’auteur)'),
        () => document.execCommand('copy'),
        !part || !copying,
      )}
      {entry(t('Coller'), paste)}
      {entry(t('Tout sélectionner'), () => selectText(typedField()))}
      <hr />
      {habits.MenuEntries && (
        <>
          <habits.MenuEntries entry={entry} />
          <hr />
        </>
      )}
      {onPart(t('MAJUSCULES'), () => put(changeCase(part, 'upper')))}
      {onPart(t('minuscules'), () => put(changeCase(part, 'lower')))}
      {onPart(t('Majuscule en début de phrase'), () => put(changeCase(part, 'sentence')))}
      <hr />
      {/* biome-ignore lint/a11y/useSemanticElements: it is no part of a form */}
      <div className="symbols" role="group" aria-label={t('Insérer un symbole')}>
        {SYMBOLS.map(symbol => {
          const label = t('Insérer « {trim} »', { trim: symbol.trim() });
          return (
            <button
              key={symbol}
              type="button"
              tabIndex={-1}
              title={label}
              aria-label={label}
              onClick={() => {
                onClose();
                typeLetters(app, selected, symbol);
              }}
            >
              {symbol.trim()}
            </button>
          );
        })}
      </div>
      {habits.canGiveUp && (
        <>
          <hr />
          {entry(t('Valider (Ctrl + Entrée)'), confirm)}
          {entry(t('Annuler la modification (Échap)'), () => giveUpTyping(app))}
        </>
      )}
    </PlacedMenu>
  );
}
