/*
 * Ticks and unticks the files of the shown folder, saves or removes the ticked ones, and saves the
 * whole portfolio. The set of ticks belongs to the caller and spans folders. The bar narrows it to
 * the shown files for its count and actions, and answers with a new set instead of changing the
 * one it was given.
 */
import type { Attachment } from '../../../../core/document/attachment';
import { t } from '../../../i18n';
import { documentState } from '../../../state/document/document';
import { useAppWindow, useSlice } from '../../../window/hooks';
import { Button, IconButton } from '../../kit/controls/Button';
import { saveAllAttached } from '../attachmentActions';
import { attachmentsEditable } from '../mayAttach';
import { removeFiles } from './portfolioActions';

interface SelectionBarProps {
  /** All of the portfolio. */
  files: readonly Attachment[];
  /** The files in the folder that is shown. */
  shown: readonly Attachment[];
  folder: string;
  /** Ids of entries, in whatever folders. */
  ticked: ReadonlySet<string>;
  onTick(ticked: ReadonlySet<string>): void;
}

export function SelectionBar({ files, shown, folder, ticked, onTick }: SelectionBarProps) {
  const app = useAppWindow();
  const editable = useSlice(attachmentsEditable);
  // A follow window writes no files.
  const isFollowing = useSlice(documentState, state => state.following);
  // Selecting adds these ids to the set and deselecting filters them out, so ticks in other
  // folders outlast both. In an empty folder both lengths are 0 and both buttons are disabled.
  const ids = new Set(shown.map(({ id }) => id));
  // With one file ticked in `Lot 1` and one in the shown `Lot 2`, this holds one file, and the
  // other is neither saved nor removed.
  const chosen = shown.filter(({ id }) => ticked.has(id));
  return (
    <div className="portfolio-bar">
      <Button
        kind="plain"
        disabled={chosen.length === shown.length}
        onClick={() => onTick(new Set([...ticked, ...ids]))}
      >
        {t('Tout sélectionner')}
      </Button>
      <Button
        kind="plain"
        disabled={chosen.length === 0}
        onClick={() => onTick(new Set([...ticked].filter(id => !ids.has(id))))}
      >
        {t('Tout désélectionner')}
      </Button>
      {chosen.length > 0 && (
        <>
          <span>{t('{n} sélectionné(s)', { n: chosen.length })}</span>
          <IconButton
            icon="saveAs"
            label={t('Enregistrer les fichiers sélectionnés dans un dossier')}
            disabled={isFollowing}
            onClick={() => saveAllAttached(app, chosen, folder)}
          />
          <IconButton
            icon="delete"
            label={t('Retirer les fichiers sélectionnés')}
            disabled={!editable}
            onClick={() => {
              // Ticks in other folders go as well. `chosen` was built during the render, so it
              // still holds the files for the removal.
              onTick(new Set());
              void removeFiles(app, chosen);
            }}
          />
        </>
      )}
      <Button
        kind="plain"
        title={t('Tous les fichiers du porte-documents, dans un dossier choisi (sous-dossiers gardés)')}
        disabled={files.length === 0 || isFollowing}
        onClick={() => saveAllAttached(app, files)}
      >
        {t('Enregistrer tout…')}
      </Button>
    </div>
  );
}
