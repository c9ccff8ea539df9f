/*
 * Shows the versions found in the open file as a table, and offers to open, compare or bring back
 * the earlier ones. The list comes from `versionsUi`, which `versionActions` fills after the
 * dialog has opened, so the dialog must also draw the time of waiting. The buttons hand a version
 * back to `versionActions`, which cuts it from the file kept in that same state. Going back to the
 * saved document is separate from this and runs as a command.
 */
import './versions.css';
import type { SavedVersion } from '../../../core/revisions/listRevisions';
import { t, ts, units } from '../../i18n';
import { documentState } from '../../state/document/document';
import { versionsUi } from '../../state/versions';
import { useAppWindow, useSlice } from '../../window/hooks';
import { Button } from '../kit/controls/Button';
import { Dialog } from '../kit/dialogs/Dialog';
import { shownDate } from '../kit/shownDate';
import { closeVersions, compareVersion, openVersion, restoreVersion } from './versionActions';

/** What the document's file still holds of its past, and what can be done with it. */
export function VersionsDialog() {
  const app = useAppWindow();
  const { list } = useSlice(versionsUi);
  const canRevert = useSlice(documentState, state => state.canRevert);
  // Closes first, so that the command runs without this dialog over the document.
  function revert() {
    closeVersions(app);
    app.command('revertSaved');
  }
  // False, and so no button, while the document cannot go back to its saved state. It does not
  // depend on the list and is there even while that is being read.
  const aside = canRevert && (
    <Button
      title={t(
        'Abandonner les modifications non enregistrées : le document redevient tel qu’il a été enregistré (Ctrl+Z pour retrouver les modifications).',
      )}
      onClick={revert}
    >
      {t('Revenir à la version enregistrée')}
    </Button>
  );
  // Just one of the three conditions below holds at a time: null while the file is read, fewer
  // than two versions, or enough for a table.
  return (
    <Dialog title={t('Versions enregistrées')} size="wide" onClose={() => closeVersions(app)} aside={aside}>
      <p className="hint">
        {t(
          'Un PDF enregistré par ajouts successifs (signatures, enregistrements rapides) garde ses versions précédentes. « Ouvrir » montre une version telle qu’elle était, dans un nouvel onglet ; « Revenir à cette version » la remet dans le fichier lui-même, ajoutée comme nouvelle version (les autres restent dans le fichier).',
        )}
      </p>
      {!list && <p>{t('Lecture…')}</p>}
      {list && list.length < 2 && <p>{t('Ce fichier n’a qu’une seule version.')}</p>}
      {list && list.length > 1 && <VersionsTable list={list} />}
    </Dialog>
  );
}

/**
 * The rows keep the order of `list`. Its length goes to each row, which needs it to recognise the
 * present version and to announce the number of a restored one.
 */
function VersionsTable({ list }: { list: readonly SavedVersion[] }) {
  return (
    <div className="versions-list">
      <table>
        <thead>
          <tr>
            <th scope="col">{t('Version')}</th>
            <th scope="col">{ts('Libellé', 'Libellé (d’une version)')}</th>
            <th scope="col">{t('Pages')}</th>
            <th scope="col">{t('Taille')}</th>
            <th scope="col">{t('Modifiée le')}</th>
            <td />
          </tr>
        </thead>
        <tbody>
          {list.map(version => (
            <VersionRow key={version.number} version={version} count={list.length} />
          ))}
        </tbody>
      </table>
    </div>
  );
}

function VersionRow({ version, count }: { version: SavedVersion; count: number }) {
  const app = useAppWindow();
  const { number, label, pages, length, modified } = version;
  const { file, following } = useSlice(documentState);
  // The newest version has the number that equals the count: of 3 versions, number 3 is the
  // present one and gets no buttons.
  const isPresent = number === count;
  // Sizes are rounded to units of 1024 bytes but kept at 1 or more: 2,600 bytes show as 3, and 300
  // as 1 instead of 0. A missing label or date becomes a dash. Restoring writes to the file, so it
  // needs a location and is not offered while `following` is set; opening and comparing need
  // neither.
  return (
    <tr>
      <th scope="row">{isPresent ? t('{number} (actuelle)', { number }) : number}</th>
      <td>{label || '—'}</td>
      <td>{pages}</td>
      <td>{units(`${Math.max(1, Math.round(length / 1024))} Ko`)}</td>
      <td>{shownDate(modified) ?? '—'}</td>
      <td className="version-actions">
        {!isPresent && (
          <>
            <Button onClick={() => openVersion(app, version)}>{t('Ouvrir')}</Button>
            <Button
              title={t('Comparer cette version au document ouvert (volet Comparer)')}
              onClick={() => compareVersion(app, version)}
            >
              {t('Comparer')}
            </Button>
            {file?.location !== undefined && !following && (
              <Button
                title={t(
                  'Remettre cette version dans le fichier : elle est ajoutée à la fin comme nouvelle version, les versions suivantes restent (confirmation demandée)',
                )}
                onClick={() => restoreVersion(app, version, count)}
              >
                {t('Revenir à cette version')}
              </Button>
            )}
          </>
        )}
      </td>
    </tr>
  );
}
