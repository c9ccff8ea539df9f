import { useState } from 'react';
import { chosenPages, type PageChoice } from '../../../../core/pages/pageChoice';
import { bookmarkExtracts } from '../../../../core/pages/splitting/bookmarkExtracts';
import { type BookmarkEntry, partPages, presentLevel } from '../../../../core/pages/splitting/splitPart';
import { t } from '../../../i18n';
import { Checkbox, type RadioOption, Trouble } from '../../kit/controls/fields';
import { PageFields } from '../../kit/controls/PageFields';
import { Dialog } from '../../kit/dialogs/Dialog';
import { type DialogWork, WorkFields } from '../../kit/dialogs/useDialogWork';
import { NO_PAGE_LEFT } from '../arrangePages';
import { BookmarkFields } from '../splitting/BookmarkFields';
import { PartList } from '../splitting/PartList';
import { type FoundText, TextSearch, textKey } from '../splitting/TextSearch';
import { usePageLook } from '../splitting/usePageLook';
import type { ExtractChoice } from './extractPages';

type More = 'text' | 'bookmarks';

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
  const [choice, setChoice] = useState<PageChoice<More>>(
    selected.length > 0
      ? { which: 'selected', range: '', parity: 'all' }
      : { which: 'range', range: '1', parity: 'all' },
  );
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

  const inText = choice.which === 'text';
  const found = inText && answer?.key === textKey(question) ? answer.pages : undefined;
  const inBookmarks = choice.which === 'bookmarks';
  const parts = inBookmarks
    ? bookmarkExtracts(pageCount, bookmarks, level, byBookmark.filter, byBookmark.inFolders && level > 1)
    : [];
  const offer = { pageCount, current: 1, selected };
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

  async function extract() {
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

  const inPagesWithText: RadioOption<More> = {
    value: 'text',
    label: t('Pages qui contiennent'),
    beside: (
      <TextSearch
        question={question}
        searching={busy}
        onClick={() => choose({ which: 'text' })}
        onChange={change => {
          choose({ which: 'text' });
          setQuestion({ ...question, ...change });
        }}
        onSearch={search}
      />
    ),
  };
  return (
    <Dialog
      title={t('Extraire des pages')}
      answer={{ label: open ? t('Extraire') : t('Extraire et enregistrer…'), give: extract, refusal: refusal() }}
      work={work}
      onClose={onClose}
    >
      <WorkFields work={work}>
        <PageFields<More>
          label={t('Pages à extraire')}
          offer={offer}
          value={choice}
          onChange={choose}
          choices={{ selected: true, range: true }}
          rangeLabel={t('Pages à extraire')}
          autoFocus={choice.which === 'range'}
          more={[
            ...(findText ? [inPagesWithText] : []),
            {
              value: 'bookmarks',
              label: t('Un fichier par signet'),
              disabled: bookmarks.length === 0,
              ...(bookmarks.length === 0 && { title: t('Ce document n’a pas de signet.') }),
            },
          ]}
          outcome={
            found ? (
              t('{count} page(s) trouvée(s).', { count: found.length })
            ) : (
              <>
                {t('{count} page(s).', { count: pages.length })}{' '}
                {inBookmarks && t('{count} fichier(s).', { count: parts.length })}
              </>
            )
          }
        />
        {inText && <Trouble>{trouble}</Trouble>}
        {inBookmarks && (
          <>
            <BookmarkFields
              bookmarks={bookmarks}
              level={level}
              filter={byBookmark.filter}
              onChange={change => setByBookmark({ ...byBookmark, ...change })}
            />
            <div className="choices">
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
            </div>
            <PartList parts={parts} />
          </>
        )}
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
      {keptAll && <p role="status">{t('Aucune page n’a été supprimée du document.')}</p>}
    </Dialog>
  );
}
