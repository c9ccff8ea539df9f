import './ExtractDialog.css';
import { useEffect, useRef, useState } from 'react';
import { parsePageRange } from '../../../../core/pages/parsePageRange';
import { bookmarkExtracts } from '../../../../core/pages/splitting/bookmarkExtracts';
import { type BookmarkEntry, partPages, type SplitPart } from '../../../../core/pages/splitting/splitPart';
import { t } from '../../../i18n';
import { Button } from '../../kit/Button';
import { Dialog } from '../../kit/Dialog';
import { Checkbox, RadioGroup, Row, Select } from '../../kit/fields';
import { onEnter } from '../../kit/onEnter';
import { CancelButton, closing, type DialogWork, WorkLine } from '../../kit/useDialogWork';
import { NO_PAGE_LEFT } from '../arrangePages';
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

const levelOf = ({ level = 1 }: BookmarkEntry) => level;

export function ExtractDialog(props: ExtractDialogProps) {
  const { pageCount, selected, bookmarks = [], findText, mayRemove = true, work, onExtract, onClose } = props;
  const hasSelection = selected.length > 0;
  const [mode, setMode] = useState<Mode>(hasSelection ? 'selection' : 'range');
  const [range, setRange] = useState(hasSelection ? '' : '1');
  const [reversed, setReversed] = useState(false);
  const [removes, setRemoves] = useState(false);
  const [isSeparate, setIsSeparate] = useState(false);
  const [opens, setOpens] = useState(false);
  const [byBookmark, setByBookmark] = useState({ filter: '', inFolders: true, index: true });
  const [keptAll, setKeptAll] = useState(false);
  const search = useTextSearch(findText);

  const levels = [...new Set(bookmarks.map(levelOf))].sort((a, b) => a - b);
  const [chosenLevel, setChosenLevel] = useState<number>();
  const level = chosenLevel ?? levels[0] ?? 1;

  const inBookmarks = mode === 'bookmarks';
  const parts = inBookmarks
    ? bookmarkExtracts(pageCount, bookmarks, level, byBookmark.filter, byBookmark.inFolders && level > 1)
    : [];
  const typed = parsePageRange(range, pageCount);
  const chosen = {
    selection: () => selected,
    range: () => typed ?? [],
    text: () => search.found ?? [],
    bookmarks: () => [...new Set(parts.flatMap(partPages))].sort((a, b) => a - b),
  }[mode]();
  const pages = reversed && !inBookmarks ? chosen.toReversed() : chosen;

  const separate = isSeparate && !inBookmarks;
  const open = opens && !separate && !inBookmarks;
  const remove = removes && mayRemove;
  const wouldRemoveAll = remove && pages.length >= pageCount;
  const isReady = pages.length > 0 && !wouldRemoveAll && !search.running && !work.running;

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
                onFocus={() => setMode('range')}
                onChange={({ target }) => {
                  setMode('range');
                  setRange(target.value);
                }}
                onKeyDown={onEnter(extract)}
              />
            ),
            details: range.trim() && !typed && (
              <p className="trouble" role="alert">
                {t('Pages 1 à {pageCount}, par exemple : 3-7, 12', { pageCount })}
              </p>
            ),
          },
          ...(findText
            ? [
                {
                  value: 'text' as const,
                  label: t('Pages qui contiennent'),
                  beside: <TextSearch search={search} onUse={() => setMode('text')} />,
                  details: search.found && (
                    <p className="hint">{t('{count} page(s) trouvée(s).', { count: search.found.length })}</p>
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
                <Row>
                  <Select
                    label={t('Niveau')}
                    value={level}
                    options={levels.map(value => ({ value, label: `${value}` }))}
                    onChange={setChosenLevel}
                  />
                  <label>
                    {t('Nom contenant')}
                    <input
                      type="text"
                      style={{ width: 160 }}
                      placeholder={t('(tous)')}
                      value={byBookmark.filter}
                      onChange={({ target }) => setByBookmark({ ...byBookmark, filter: target.value })}
                      onKeyDown={onEnter(extract)}
                    />
                  </label>
                </Row>
                <Checkbox
                  label={t('Un dossier par signet parent')}
                  title={t('Chaque fichier est rangé dans des sous-dossiers nommés d’après ses signets parents.')}
                  checked={byBookmark.inFolders}
                  disabled={level === 1}
                  onChange={inFolders => setByBookmark({ ...byBookmark, inFolders })}
                />
                <Checkbox
                  label={t('Index HTML des fichiers (index.html)')}
                  title={t('Page index.html dans le dossier choisi : la liste des fichiers, avec un lien vers chacun.')}
                  checked={byBookmark.index}
                  onChange={index => setByBookmark({ ...byBookmark, index })}
                />
                <PartList parts={parts} />
              </>
            ),
          },
        ]}
        onChange={setMode}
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
        <Checkbox label={t('Un fichier par page')} checked={separate} disabled={inBookmarks} onChange={setIsSeparate} />
        <Checkbox
          label={t('Ouvrir l’extrait dans un nouveau document (sans l’enregistrer)')}
          checked={open}
          disabled={separate || inBookmarks}
          onChange={setOpens}
        />
      </div>
      {wouldRemoveAll && (
        <p className="trouble" role="alert">
          {NO_PAGE_LEFT}
        </p>
      )}
      <p className="hint">
        {t('{count} page(s).', { count: pages.length })}{' '}
        {inBookmarks && t('{count} fichier(s).', { count: parts.length })}
      </p>
      <WorkLine work={work} />
      {keptAll && <p role="status">{t('Aucune page n’a été supprimée du document.')}</p>}
    </Dialog>
  );
}

/** A search answers for the text and the case that it was asked for: once they are others, nothing is found. */
function useTextSearch(findText: ExtractDialogProps['findText']) {
  const [asked, setAsked] = useState({ text: '', caseSensitive: false });
  const [answer, setAnswer] = useState({ of: '', pages: [] as readonly number[] });
  const [running, setRunning] = useState(false);
  const ending = useRef<AbortController>(undefined);
  useEffect(() => () => ending.current?.abort(), []);

  const text = asked.text.trim();
  const key = `${asked.caseSensitive} ${text}`;
  return {
    ...asked,
    running,
    found: text && answer.of === key ? answer.pages : undefined,
    change: (part: Partial<typeof asked>) => setAsked({ ...asked, ...part }),
    canStart: text !== '' && !running,
    async start() {
      if (!findText || !text || running) return;
      const own = new AbortController();
      ending.current = own;
      setRunning(true);
      const pages = await findText(text, asked.caseSensitive, own.signal).catch(() => undefined);
      if (own.signal.aborted) return;
      if (pages) setAnswer({ of: key, pages });
      setRunning(false);
    },
  };
}

function TextSearch({ search, onUse }: { search: ReturnType<typeof useTextSearch>; onUse(): void }) {
  function start() {
    onUse();
    void search.start();
  }
  return (
    <>
      <input
        type="text"
        style={{ flex: '1 1 120px', width: 0 }}
        aria-label={t('Texte cherché')}
        placeholder={t('Ex. : Délibération n°')}
        value={search.text}
        onFocus={onUse}
        onChange={({ target }) => {
          onUse();
          search.change({ text: target.value });
        }}
        onKeyDown={onEnter(start)}
      />
      <Checkbox
        label={t('Respecter la casse')}
        title={t('Distinguer les majuscules des minuscules (« Arrêté » ne trouve pas « arrêté »)')}
        checked={search.caseSensitive}
        onChange={caseSensitive => {
          onUse();
          search.change({ caseSensitive });
        }}
      />
      <Button disabled={!search.canStart} onClick={start}>
        {search.running ? t('Recherche…') : t('Chercher')}
      </Button>
    </>
  );
}

const MOST_SHOWN = 6;

function PartList({ parts }: { parts: readonly SplitPart[] }) {
  const others = parts.length - MOST_SHOWN;
  const pagesOf = ({ from, to }: SplitPart) =>
    from === to ? t('page {x}', { x: from }) : t('pages {from} à {to}', { from, to });
  return (
    <ul className="extract-parts">
      {parts.slice(0, MOST_SHOWN).map(part => (
        <li key={`${part.folder}/${part.name}`}>
          {[...(part.folder ? part.folder.split('/') : []), part.name].join(' › ')} — {pagesOf(part)}
        </li>
      ))}
      {others > 0 && <li>{t('… et {others} autre(s)', { others })}</li>}
    </ul>
  );
}
