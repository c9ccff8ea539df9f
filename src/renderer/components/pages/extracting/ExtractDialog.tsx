import { useState } from 'react';
import type { BookmarkEntry } from '../../../../core/pages/splitting/splitPart';
import { t } from '../../../i18n';
import { Checkbox, type RadioOption, Trouble } from '../../kit/controls/fields';
import { PageFields } from '../../kit/controls/PageFields';
import { Dialog } from '../../kit/dialogs/Dialog';
import { type DialogWork, WorkFields } from '../../kit/dialogs/useDialogWork';
import { BookmarkFields } from '../splitting/BookmarkFields';
import { PartList } from '../splitting/PartList';
import { TextSearch } from '../splitting/TextSearch';
import type { ExtractChoice } from './extractPages';
import { type Extractable, type ExtractState, type More, useExtractChoice } from './useExtractChoice';

interface ExtractDialogProps extends Extractable {
  /** The dialog stays until the pages are saved. */
  work: DialogWork;
  /** Answers whether it was done. */
  onExtract(choice: ExtractChoice): Promise<boolean>;
  onClose(): void;
}

export function ExtractDialog({ work, onExtract, onClose, ...extractable }: ExtractDialogProps) {
  const { bookmarks = [], findText, mayRemove = true } = extractable;
  const state = useExtractChoice(extractable);
  const { choice, choose, found, inText, inBookmarks, parts, chosen } = state;
  const [keptAll, setKeptAll] = useState(false);

  async function extract() {
    setKeptAll(false);
    const done = await onExtract(chosen);
    setKeptAll(chosen.remove && !done);
  }

  const inPagesWithText: RadioOption<More> = {
    value: 'text',
    label: t('Pages qui contiennent'),
    beside: (
      <TextSearch
        question={state.question}
        searching={state.busy}
        onClick={() => choose({ which: 'text' })}
        onChange={state.ask}
        onSearch={state.search}
      />
    ),
  };
  return (
    <Dialog
      title={t('Extraire des pages')}
      answer={{
        label: chosen.open ? t('Extraire') : t('Extraire et enregistrer…'),
        give: extract,
        refusal: state.refusal,
      }}
      work={work}
      onClose={onClose}
    >
      <WorkFields work={work}>
        <PageFields<More>
          label={t('Pages à extraire')}
          offer={state.offer}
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
                {t('{count} page(s).', { count: chosen.pages.length })}{' '}
                {inBookmarks && t('{count} fichier(s).', { count: parts.length })}
              </>
            )
          }
        />
        {inText && <Trouble>{state.trouble}</Trouble>}
        {inBookmarks && <ByBookmark state={state} bookmarks={bookmarks} />}
        <HowBoxes state={state} mayRemove={mayRemove} />
      </WorkFields>
      {keptAll && <p role="status">{t('Aucune page n’a été supprimée du document.')}</p>}
    </Dialog>
  );
}

/** Which bookmarks become files, and how these lie in the folder. */
function ByBookmark({ state, bookmarks }: { state: ExtractState; bookmarks: readonly BookmarkEntry[] }) {
  const { level, byBookmark, changeByBookmark, parts } = state;
  return (
    <>
      <BookmarkFields bookmarks={bookmarks} level={level} filter={byBookmark.filter} onChange={changeByBookmark} />
      <div className="choices">
        <Checkbox
          label={t('Un dossier par signet parent')}
          title={t('Chaque fichier est rangé dans des sous-dossiers nommés d’après ses signets parents.')}
          checked={byBookmark.inFolders}
          disabled={level === 1}
          onChange={inFolders => changeByBookmark({ inFolders })}
        />
        <Checkbox
          label={t('Index HTML des fichiers (index.html)')}
          title={t('Page index.html dans le dossier choisi : la liste des fichiers, avec un lien vers chacun.')}
          checked={byBookmark.index}
          onChange={index => changeByBookmark({ index })}
        />
      </div>
      <PartList parts={parts} />
    </>
  );
}

/** What becomes of the pages that are taken. */
function HowBoxes({ state, mayRemove }: { state: ExtractState; mayRemove: boolean }) {
  const { inBookmarks, separate } = state;
  return (
    <div className="choices">
      <Checkbox
        label={t('Dans l’ordre inverse')}
        checked={state.reversed}
        disabled={inBookmarks}
        onChange={state.setReversed}
      />
      <Checkbox
        label={t('Supprimer les pages extraites du document')}
        checked={state.remove}
        disabled={!mayRemove}
        {...(!mayRemove && { title: t('L’auteur de ce document interdit de réorganiser ses pages.') })}
        onChange={state.setRemoves}
      />
      <Checkbox
        label={t('Un fichier par page')}
        checked={separate}
        disabled={inBookmarks}
        onChange={state.setIsSeparate}
      />
      <Checkbox
        label={t('Ouvrir l’extrait dans un nouveau document (sans l’enregistrer)')}
        checked={state.open}
        disabled={separate || inBookmarks}
        onChange={state.setOpens}
      />
    </div>
  );
}
