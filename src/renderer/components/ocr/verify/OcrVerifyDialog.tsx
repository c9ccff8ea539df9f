import './OcrVerifyDialog.css';
import { type ReactNode, type RefObject, useEffect, useMemo, useRef, useState } from 'react';
import type { Pages } from '../../../../core/document/pageList';
import { type Doubt, doubts } from '../../../../core/ocr/words/doubts';
import { isInText, type OcrWord, readingOf, UNREADABLE } from '../../../../core/text/ocrWord';
import { t } from '../../../i18n';
import { Button } from '../../kit/controls/Button';
import { Field, Row } from '../../kit/controls/fields';
import { Dialog } from '../../kit/dialogs/Dialog';

interface OcrVerifyDialogProps {
  pages: Pages;
  /** Where the word stands on its page, enlarged. */
  picture(doubt: Doubt): ReactNode;
  /** What a recognised word may have been. */
  suggestions(text: string): Promise<readonly string[]>;
  /** The word is right, here and everywhere. */
  addWord(text: string): void;
  /** The words are this text, or none. */
  onFix(words: readonly OcrWord[], text: string | null): void;
  onShow(pageId: string): void;
  onClose(): void;
}

const NONE: ReadonlySet<string> = new Set();

/** Leads from one doubtful word to the next. */
export function OcrVerifyDialog({ pages, picture, onFix, onShow, onClose, ...speller }: OcrVerifyDialogProps) {
  const [ignored, setIgnored] = useState(NONE);
  const [readyPages, setReadyPages] = useState(NONE);
  const all = useMemo(() => doubts(pages), [pages]);
  const left = all.filter(({ pageId, word }) => !ignored.has(readingOf(word)) && !readyPages.has(pageId));
  const [doubt] = left;
  const typed = useRef('');
  function keepTyped() {
    if (doubt && typed.current) onFix([doubt.word], typed.current);
  }
  const pageId = doubt?.pageId;
  // biome-ignore lint/correctness/useExhaustiveDependencies: once for each page that the words lead to
  useEffect(() => {
    if (pageId) onShow(pageId);
  }, [pageId]);

  return (
    <Dialog
      title={t('Vérificateur de l’OCR')}
      size="medium"
      className="ocr-verify"
      closeLabel={doubt ? t('Document prêt') : t('Terminé')}
      aside={
        doubt && <span className="hint">{t('{remaining} mot(s) douteux restant(s)', { remaining: left.length })}</span>
      }
      onClose={() => {
        keepTyped();
        onClose();
      }}
    >
      {doubt ? (
        <WordToCheck
          key={wordKey(doubt.word)}
          doubt={doubt}
          picture={picture(doubt)}
          typed={typed}
          {...speller}
          onFix={(text, everywhere) => {
            const same = everywhere ? all.filter(({ word }) => readingOf(word) === readingOf(doubt.word)) : [doubt];
            onFix(
              same.map(({ word }) => word),
              text,
            );
          }}
          onIgnoreAll={() => setIgnored(new Set(ignored).add(readingOf(doubt.word)))}
          onPageReady={() => {
            keepTyped();
            setReadyPages(new Set(readyPages).add(doubt.pageId));
          }}
        />
      ) : (
        <p role="status">{t('Aucun mot douteux à vérifier.')}</p>
      )}
    </Dialog>
  );
}

const keys = new WeakMap<OcrWord, number>();
let lastKey = 0;

/** Another one for each word: two may read alike. */
function wordKey(word: OcrWord) {
  const key = keys.get(word) ?? ++lastKey;
  keys.set(word, key);
  return key;
}

/** Of each new word. */
function beginTyping(field: HTMLInputElement | null) {
  field?.focus();
  field?.select();
}

const MOST_SUGGESTIONS = 5;

/** Suggestions come later than the word, which may be corrected by then. */
function useSuggestions(text: string, suggestions: OcrVerifyDialogProps['suggestions']) {
  const [found, setFound] = useState<readonly string[]>([]);
  // biome-ignore lint/correctness/useExhaustiveDependencies: once for each word
  useEffect(() => {
    let isShown = true;
    if (text) {
      suggestions(text).then(
        list => isShown && setFound(list.slice(0, MOST_SUGGESTIONS)),
        error => console.error(error),
      );
    }
    return () => {
      isShown = false;
    };
  }, [text]);
  return found;
}

interface WordToCheckProps extends Pick<OcrVerifyDialogProps, 'suggestions' | 'addWord'> {
  doubt: Doubt;
  picture: ReactNode;
  /** Gets the user's own text, to be kept should he go on without a word about it; empty while there is none. */
  typed: RefObject<string>;
  onFix(text: string | null, everywhere?: boolean): void;
  onIgnoreAll(): void;
  onPageReady(): void;
}

function WordToCheck({ doubt, picture, typed, suggestions, addWord, ...answers }: WordToCheckProps) {
  const { onFix, onIgnoreAll, onPageReady } = answers;
  const { word, pageNumber } = doubt;
  const reading = readingOf(word);
  const isUnreadable = reading === UNREADABLE;
  const [text, setText] = useState(isUnreadable ? '' : reading);
  const fixed = text.trim();
  useEffect(() => {
    typed.current = fixed === reading ? '' : fixed;
  }, [typed, fixed, reading]);
  const suggested = useSuggestions(isUnreadable ? '' : reading, suggestions);
  return (
    <>
      <p>
        {[t('Page'), pageNumber, t('— confiance'), word.confidence, '%'].join(' ')}{' '}
        {!isInText(word) && <span className="hint">{t('Ce mot manque au texte : dites ce qui est écrit là.')}</span>}
      </p>
      <div className="ocr-word-picture">{picture}</div>
      <Field label={t('Texte reconnu')}>
        <input
          ref={beginTyping}
          value={text}
          onChange={event => setText(event.target.value)}
          onKeyDown={event => {
            if (event.key !== 'Enter' || event.nativeEvent.isComposing || !fixed) return;
            event.preventDefault();
            onFix(fixed);
          }}
        />
      </Field>
      <Row role="group" aria-label={t('Suggestions')} className="ocr-suggestions">
        {suggested.map(suggestion => (
          <Button key={suggestion} onClick={() => setText(suggestion)}>
            {suggestion}
          </Button>
        ))}
      </Row>
      <Row>
        <Button disabled={!fixed} onClick={() => onFix(fixed)}>
          {t('Modifier')}
        </Button>
        <Button disabled={!fixed} onClick={() => onFix(fixed, true)}>
          {t('Tout modifier')}
        </Button>
        <Button onClick={() => onFix(isUnreadable ? null : reading)}>{t('Ignorer')}</Button>
        <Button onClick={onIgnoreAll}>{t('Ignorer tout')}</Button>
        {!isUnreadable && (
          <Button
            title={t('Le mot est juste : ajouté au dictionnaire, il ne sera plus signalé')}
            onClick={() => {
              addWord(reading);
              onFix(reading, true);
            }}
          >
            {t('Ajouter')}
          </Button>
        )}
        <Button
          title={t('Ce n’est pas du texte (tache, trait, dessin) : le mot est retiré')}
          onClick={() => onFix(null)}
        >
          {t('Pas du texte')}
        </Button>
        <Button onClick={onPageReady}>{t('Page prête')}</Button>
      </Row>
    </>
  );
}
