import { useState } from 'react';
import { parsePageRange } from '../../../../core/pages/parsePageRange';
import { bookmarkExtracts } from '../../../../core/pages/splitting/bookmarkExtracts';
import { type BookmarkEntry, partPages, presentLevel } from '../../../../core/pages/splitting/splitPart';
import { t } from '../../../i18n';
import { Button } from '../../kit/Button';
import { Dialog } from '../../kit/Dialog';
import { Checkbox, RadioGroup, Trouble } from '../../kit/fields';
import { onEnter } from '../../kit/onEnter';
import { CancelButton, closing, type DialogWork, WorkFields, WorkLine } from '../../kit/useDialogWork';
import { NO_PAGE_LEFT } from '../arrangePages';
import { BookmarkFields } from '../splitting/BookmarkFields';
import { PartList } from '../splitting/PartList';
import { type FoundText, TextSearch, textKey } from '../splitting/TextSearch';
import { usePageLook } from '../splitting/usePageLook';
import type { ExtractChoice } from './extractPages';

type Mode = 'selection' | 'range' | 'text' | 'bookmarks';

interface ExtractDialogProps {
  pageCount: number;
  /** Pages count from 1 here. */
  selected: readonly number[];
  bookmarks?: readonly BookmarkEntry[];
  /** The pages that contain a text. */
  findText?(text: string, caseSensitive: boolean, signal: AbortSignal): Promise<readonly number[]>;
  /** The author of the document lets pages leave it. */
  mayRemove?: boolean;
  /** The dialog stays until the pages are saved. */
  work: DialogWork;
  /** Answers whether it was done. */
  onExtract(choice: ExtractChoice): Promise<boolean>;
  onClose(): void;
}

export function ExtractDialog(props: ExtractDialogProps) {
  const { pageCount, selected, bookmarks = [], findText, mayRemove = true, work, onExtract, onClose } = props;
  const hasSelection = selected.length > 0;
  const [mode, setMode] = useState<Mode>(hasSelection ? 'selection' : 'range');
  const [range, setRange] = useState(hasSelection ? '' : '1');
  const [reversed, setReversed] = useState(false);
  const [removes, setRemoves] = useState(false);
  const [isSeparate, setIsSeparate] = useState(false);
  const [opens, setOpens] = useState(false);
  const [byBookmark, setByBookmark] = useState({ level: 1, filter: '', inFolders: true, index: true });
  const [keptAll, setKeptAll] = useState(false);
  const level = presentLevel(bookmarks, byBookmark.level);

  const [question, setQuestion] = useState({ text: '', caseSensitive: false });
  const [answer, setAnswer] = useState<FoundText>();
  const { busy, trouble, look, stop } = usePageLook();
  const found = answer?.key === textKey(question) ? answer.pages : undefined;

  const inBookmarks = mode === 'bookmarks';
  const parts = inBookmarks
    ? bookmarkExtracts(pageCount, bookmarks, level, byBookmark.filter, byBookmark.inFolders && level > 1)
    : [];
  const typed = parsePageRange(range, pageCount);
  const chosen = {
    selection: () => selected,
    range: () => typed ?? [],
    text: () => found ?? [],
    bookmarks: () => [...new Set(parts.flatMap(partPages))].sort((a, b) => a - b),
  }[mode]();
  const pages = reversed && !inBookmarks ? chosen.toReversed() : chosen;

  const separate = isSeparate && !inBookmarks;
  const open = opens && !separate && !inBookmarks;
  const remove = removes && mayRemove;
  const wouldRemoveAll = remove && pages.length >= pageCount;
  const isReady = pages.length > 0 && !wouldRemoveAll && !busy && !work.running;

  function turnTo(mode: Mode) {
    setMode(mode);
    if (mode !== 'text') stop();
  }
  function search() {
    turnTo('text');
    const { text, caseSensitive } = question;
    void look(
      async signal => (await findText?.(text.trim(), caseSensitive, signal)) ?? [],
      pages => setAnswer({ key: textKey(question), pages }),
    );
  }

  async function extract() {
    if (!isReady) return;
    setKeptAll(false);
    const done = await onExtract({
      pages,
      remove,
      open,
      separate: separate || inBookmarks,
      ...(inBookmarks && { bookmarks: { parts, index: byBookmark.index } }),
    });
    setKeptAll(remove && !done);
  }

  const close = closing(work, onClose);
  const footer = (
    <>
      <CancelButton work={work} onClose={onClose} />
      <Button kind="primary" disabled={!isReady} onClick={extract}>
        {open ? t('Extraire') : t('Extraire et enregistrer…')}
      </Button>
    </>
  );
  return (
    <Dialog title={t('Extraire des pages')} footer={footer} onClose={close} onEnter={extract}>
      <WorkFields work={work}>
        <RadioGroup<Mode>
          label={t('Pages à extraire')}
          value={mode}
          options={[
            {
              value: 'selection',
              disabled: !hasSelection,
              label: t('Pages sélectionnées ({x})', { x: selected.length }),
            },
            {
              value: 'range',
              label: t('Pages'),
              beside: (
                <input
                  type="text"
                  autoFocus={!hasSelection}
                  aria-label={t('Pages à extraire')}
                  placeholder={t('ex. 3-7, 12')}
                  value={range}
                  onFocus={({ target }) => target.select()}
                  onClick={() => turnTo('range')}
                  onChange={({ target }) => {
                    turnTo('range');
                    setRange(target.value);
                  }}
                  onKeyDown={onEnter(extract)}
                />
              ),
              details: range.trim() && !typed && (
                <Trouble>{t('Pages 1 à {pageCount}, par exemple : 3-7, 12', { pageCount })}</Trouble>
              ),
            },
            ...(findText
              ? [
                  {
                    value: 'text' as const,
                    label: t('Pages qui contiennent'),
                    beside: (
                      <TextSearch
                        question={question}
                        searching={busy}
                        onClick={() => turnTo('text')}
                        onChange={change => {
                          turnTo('text');
                          setQuestion({ ...question, ...change });
                        }}
                        onSearch={search}
                      />
                    ),
                    details: found ? (
                      <p className="hint">{t('{count} page(s) trouvée(s).', { count: found.length })}</p>
                    ) : (
                      trouble && <Trouble>{trouble}</Trouble>
                    ),
                  },
                ]
              : []),
            {
              value: 'bookmarks',
              label: t('Un fichier par signet'),
              disabled: bookmarks.length === 0,
              ...(bookmarks.length === 0 && { title: t('Ce document n’a pas de signet.') }),
              details: (
                <>
                  <BookmarkFields
                    bookmarks={bookmarks}
                    level={level}
                    filter={byBookmark.filter}
                    onChange={change => setByBookmark({ ...byBookmark, ...change })}
                    onEnter={extract}
                  />
                  <Checkbox
                    label={t('Un dossier par signet parent')}
                    title={t('Chaque fichier est rangé dans des sous-dossiers nommés d’après ses signets parents.')}
                    checked={byBookmark.inFolders}
                    disabled={level === 1}
                    onChange={inFolders => setByBookmark({ ...byBookmark, inFolders })}
                  />
                  <Checkbox
                    label={t('Index HTML des fichiers (index.html)')}
                    title={t(
                      'Page index.html dans le dossier choisi : la liste des fichiers, avec un lien vers chacun.',
                    )}
                    checked={byBookmark.index}
                    onChange={index => setByBookmark({ ...byBookmark, index })}
                  />
                  <PartList parts={parts} />
                </>
              ),
            },
          ]}
          onChange={turnTo}
        />
        <div className="choices">
          <Checkbox
            label={t('Dans l’ordre inverse')}
            checked={reversed && !inBookmarks}
            disabled={inBookmarks}
            onChange={setReversed}
          />
          <Checkbox
            label={t('Supprimer les pages extraites du document')}
            checked={remove}
            disabled={!mayRemove}
            {...(!mayRemove && { title: t('L’auteur de ce document interdit de réorganiser ses pages.') })}
            onChange={setRemoves}
          />
          <Checkbox
            label={t('Un fichier par page')}
            checked={separate}
            disabled={inBookmarks}
            onChange={setIsSeparate}
          />
          <Checkbox
            label={t('Ouvrir l’extrait dans un nouveau document (sans l’enregistrer)')}
            checked={open}
            disabled={separate || inBookmarks}
            onChange={setOpens}
          />
        </div>
      </WorkFields>
      {wouldRemoveAll && <Trouble>{NO_PAGE_LEFT}</Trouble>}
      <p className="hint">
        {t('{count} page(s).', { count: pages.length })}{' '}
        {inBookmarks && t('{count} fichier(s).', { count: parts.length })}
      </p>
      <WorkLine work={work} />
      {keptAll && <p role="status">{t('Aucune page n’a été supprimée du document.')}</p>}
    </Dialog>
  );
}
