/*
 * Lists what has changed since a signature, or explains why there is nothing to list. An empty
 * `changes` decides between the two, and only then does `harmless` count: it tells whether the
 * additions are merely technical. All of this arrives as props; closing goes through
 * `closeVersions`, which resets the shared state that opened the dialog.
 */
import './versions.css';
import { t } from '../../i18n';
import type { ShownChanges } from '../../state/versions';
import { useAppWindow } from '../../window/hooks';
import { Dialog } from '../kit/dialogs/Dialog';
import { closeVersions } from './versionActions';

/** What a reader of the present file sees differently from who has signed it. */
export function ChangesDialog({ who, changes, harmless }: ShownChanges) {
  const app = useAppWindow();
  // A change without a `page` is listed by its text alone. The index can serve as key because the
  // items are neither reordered nor edited while shown.
  return (
    <Dialog
      title={t('Changements depuis la signature de {who}', { who })}
      size="medium"
      onClose={() => closeVersions(app)}
    >
      {changes.length > 0 && (
        <ul className="version-changes copyable">
          {changes.map(({ page, text }, index) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: the list stays as it is
            <li key={index}>
              {page && (
                <b>
                  {t('Page')} {page} :{' '}
                </b>
              )}
              {text}
            </li>
          ))}
        </ul>
      )}
      {changes.length === 0 && (
        <p>
          {harmless
            ? t(
                'Aucun changement visible du texte, des commentaires, des champs ni des pages (seules des informations techniques, comme la validation à long terme, ont pu être ajoutées).',
              )
            : t(
                'Aucun changement visible du texte, des commentaires, des champs ni des pages, mais ce qui a été ajouté au fichier n’est pas que technique : par exemple des signets, des actions ou des pièces jointes.',
              )}
        </p>
      )}
    </Dialog>
  );
}
