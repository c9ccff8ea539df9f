import './SpellCheck.css';
import { type KeyboardEvent, useEffect, useRef, useState } from 'react';
import { rangeText } from '../../../../core/pages/combining/fileRange';
import type { FoundWord } from '../../../../core/spelling/walk';
import type { WordSpan } from '../../../../core/spelling/words';
import { t } from '../../../i18n';
import { describeLoadError } from '../../../pdf/opening/describeLoadError';
import { documentState } from '../../../state/document/document';
import { openOptions } from '../../../state/frame/frame';
import { goTo } from '../../../state/viewer/viewer';
import type { AskedSpeller } from '../../../text/spelling/askedSpeller';
import { useAppWindow, useSlice } from '../../../window/hooks';
import { Button } from '../../kit/controls/Button';
import { Field, Trouble } from '../../kit/controls/fields';
import { Dialog } from '../../kit/dialogs/Dialog';
import { useSpellWalk } from './useSpellWalk';
import { WordInPlace } from './WordInPlace';

interface SpellCheckProps {
  speller: AskedSpeller;
  onClose(): void;
}

/** Goes from one unknown word of the document to the next. Each correction is in the document at once. */
export default function SpellCheck({ speller, onClose }: SpellCheckProps) {
  const app = useAppWindow();
  const { walk, reading, found, left, ...steps } = useSpellWalk(speller);
  const { count, total } = walk;
  const isOver = !found && reading.done;
  return (
    <Dialog
      title={t('Vérifier l’orthographe')}
      size="medium"
      className="spell-check"
      onClose={onClose}
      stays
      footer={
        <>
          <div className="dialog-aside">
            <Button
              title={t('Fichier › Options : un document dans une autre langue a besoin de son dictionnaire')}
              onClick={() => {
                onClose();
                openOptions(app, 'spelling');
              }}
            >
              {t('Dictionnaires…')}
            </Button>
            <p role="status">{count > 0 && t('{n} correction(s)', { n: count })}</p>
          </div>
          <Button key={String(isOver)} autoFocus={isOver} onClick={onClose}>
            {isOver ? t('Terminé') : t('Fermer')}
          </Button>
        </>
      }
    >
      {found ? (
        <Word {...{ found, total, speller }} {...steps} />
      ) : (
        <p role="status">{isOver ? endOf(total) : t('Lecture du texte à vérifier…')}</p>
      )}
      {left[0] && (
        <Trouble>
          {t(
            '« {word} » reste dans {n} cellule(s) de tableau : le nouveau texte couvrirait ses voisins. « Rendre éditable » agrandit les lignes.',
            { word: left[0].spans[0]?.word ?? '', n: left.length },
          )}
        </Trouble>
      )}
      {reading.error !== undefined && <Trouble>{describeLoadError(reading.error)}</Trouble>}
      {isOver && <Unread pages={reading.unread.map(({ id }) => id)} />}
    </Dialog>
  );
}

const endOf = (total: number) =>
  total
    ? t('Vérification terminée : aucun autre mot inconnu dans les {n} texte(s).', { n: total })
    : t(
        'Aucun texte à vérifier : ni texte dans le document (page numérisée sans OCR ?), ni champ rempli, ni commentaire.',
      );

function Unread({ pages }: { pages: readonly string[] }) {
  const all = useSlice(documentState, ({ pages }) => pages);
  const numbers = all.flatMap(({ id }, at) => (pages.includes(id) ? at + 1 : []));
  if (!numbers.length) return null;
  return (
    <p className="hint">
      {t('Pages dont le texte ne peut pas être lu, ou pas en entier : {pages}.', { pages: rangeText(numbers, 0) })}
    </p>
  );
}

/** Of the text before and after the word. */
const CONTEXT = 60;

interface WordProps extends Pick<ReturnType<typeof useSpellWalk>, 'pass' | 'passAll' | 'replace'> {
  found: FoundWord;
  total: number;
  speller: AskedSpeller;
}

function Word({ found, total, speller, pass, passAll, replace }: WordProps) {
  const app = useAppWindow();
  const { text: target, span } = found;
  const { text, label, rank, kind, pageId } = target;
  const pages = useSlice(documentState, ({ pages }) => pages);
  const index = pages.findIndex(({ id }) => id === pageId);
  const field = useRef<HTMLInputElement>(null);
  // Suggestions belong to the word for which they came.
  const [suggested, setSuggested] = useState<{ span: WordSpan; words: readonly string[] }>();
  const [written, setWritten] = useState<{ span: WordSpan; word: string }>();
  const offered = suggested?.span === span ? suggested.words : undefined;
  const typed = written?.span === span ? written.word : undefined;
  const by = typed ?? offered?.[0] ?? span.word;
  /** Only what the user has seen takes the place of the word: the field waits for its first suggestion. */
  const isWaiting = typed === undefined && !offered;
  const write = (word: string) => setWritten({ span, word });

  // biome-ignore lint/correctness/useExhaustiveDependencies: Enter replaces each word, whatever became of the last one
  useEffect(() => field.current?.focus(), [span]);
  // biome-ignore lint/correctness/useExhaustiveDependencies: another word is proposed
  useEffect(() => {
    if (typed === undefined && document.activeElement === field.current) field.current?.select();
  }, [span, by]);
  useEffect(() => {
    let isThere = true;
    const show = (words: readonly string[]) => isThere && setSuggested({ span, words });
    void speller.suggestions(span.word).then(show, () => show([]));
    return () => {
      isThere = false;
    };
  }, [speller, span]);
  useEffect(() => {
    if (index >= 0) goTo(app, index);
  }, [app, index]);

  function put(everywhere: boolean, word = by) {
    if (word.trim() && !isWaiting) replace(found, word, everywhere);
  }
  function takeKey(press: KeyboardEvent) {
    const step = { ArrowDown: 1, ArrowUp: -1 }[press.key];
    if (press.key === 'Enter' && !press.repeat) put(false);
    else if (step && offered?.length)
      write(offered[(offered.indexOf(by) + step + offered.length) % offered.length] as string);
    else return;
    press.preventDefault();
  }

  return (
    <>
      <p>
        {index >= 0
          ? t('{label}, page {page} — texte {x} sur {length}', { label, page: index + 1, x: rank, length: total })
          : t('{label} — texte {x} sur {length}', { label, x: rank, length: total })}
      </p>
      <div className="spell-picture">
        <WordInPlace target={target} span={span} />
      </div>
      <p className="spell-context">
        {text.slice(Math.max(0, span.start - CONTEXT), span.start)}
        <mark>{text.slice(span.start, span.end)}</mark>
        {text.slice(span.end, span.end + CONTEXT)}
      </p>
      {kind === 'block' && (
        <p className="hint">
          {t('Remplacer réécrit ce paragraphe du document, comme Modifier le texte (annulable par Ctrl+Z).')}
        </p>
      )}
      <Field label={t('Remplacer par')}>
        <input
          ref={field}
          spellCheck={false}
          value={by}
          onChange={({ target }) => write(target.value)}
          onKeyDown={takeKey}
        />
      </Field>
      <div className="spell-choice">
        <div className="spell-suggestions" role="listbox" aria-label={t('Suggestions')}>
          {offered?.map(word => (
            <button
              key={word}
              type="button"
              className="plain"
              role="option"
              tabIndex={-1}
              aria-selected={word === by}
              onClick={() => write(word)}
              onDoubleClick={() => put(false, word)}
            >
              {word}
            </button>
          ))}
          {offered?.length === 0 && <p className="hint">{t('Aucune suggestion.')}</p>}
        </div>
        <div className="spell-actions">
          <Button disabled={isWaiting} onClick={() => put(false)}>
            {t('Remplacer')}
          </Button>
          <Button disabled={isWaiting} onClick={() => put(true)}>
            {t('Tout remplacer')}
          </Button>
          <Button onClick={() => pass(found)}>{t('Ignorer')}</Button>
          <Button onClick={() => passAll(found)}>{t('Ignorer tout')}</Button>
          <Button
            onClick={() => {
              void speller.addWord(span.word).catch(console.error);
              passAll(found);
            }}
          >
            {t('Ajouter au dictionnaire')}
          </Button>
        </div>
      </div>
    </>
  );
}
