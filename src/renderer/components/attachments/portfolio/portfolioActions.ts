// What is done with a portfolio beside the actions that it shares with other attachments. Each change is one step of undo.

import { isInFolder, lastName, removeFolder } from '../../../../core/attachments/folders';
import {
  type PortfolioField,
  type PortfolioLayout,
  pdfDateText,
  typedNumber,
} from '../../../../core/attachments/portfolio';
import type { Attachment } from '../../../../core/document/attachment';
import { compact } from '../../../../shared/compact';
import { t } from '../../../i18n';
import { changeAttachments, loadAttachments } from '../../../state/attachments/attachments';
import { type DocumentSnapshot, documentState } from '../../../state/document/document';
import { setNotice, setStatus } from '../../../state/frame/status';
import type { AppWindow } from '../../../window/appWindow';
import { askConfirm } from '../../kit/dialogs/prompts';
import { mayAttach } from '../mayAttach';
import { tellOfCover } from '../tellOfCover';

/** For `changeAttachments`: the portfolio's settings change in the same step. */
export const withLayout =
  (change: (layout: PortfolioLayout) => PortfolioLayout) =>
  ({ pages, extras }: DocumentSnapshot): DocumentSnapshot => ({
    pages,
    extras: extras.portfolio ? { ...extras, portfolio: change(extras.portfolio) } : extras,
  });

/** The files then lie in the folders of the standard. */
export const withFolder = (path: string) =>
  withLayout(layout => ({ ...layout, tree: true, folders: [...new Set([...(layout.folders ?? []), path])] }));

export function setLayout(app: AppWindow, layout: PortfolioLayout) {
  if (!mayAttach(app)) return;
  app.doc.updateExtras(extras => ({ ...extras, portfolio: layout }));
  setStatus(app, t('Présentation du porte-documents modifiée : pensez à enregistrer le document.'));
}

export async function removeFiles(app: AppWindow, files: readonly Attachment[]) {
  if (!mayAttach(app)) return;
  const removed = new Set(files.map(({ id }) => id));
  await changeAttachments(app, list => list.filter(({ id }) => !removed.has(id)));
  const { length } = files;
  await tellOfCover(
    app,
    files,
    t('{length} fichier(s) retiré(s) du porte-documents (Ctrl+Z pour annuler).', { length }),
  );
}

/** An empty text removes the value. */
export async function setValue(app: AppWindow, { id }: Attachment, { key, kind }: PortfolioField, typed: string) {
  if (!mayAttach(app)) return;
  const text = typed.trim();
  const value = kind === 'number' ? typedNumber(text) : kind === 'date' ? pdfDateText(text) : text;
  if (text && value === null) return setNotice(app, t('Date incompréhensible : écrivez-la JJ/MM/AAAA.'));
  if (text && typeof value === 'number' && !Number.isFinite(value))
    return setNotice(app, t('« {value} » n’est pas un nombre.', { value: text }));
  const changed = (file: Attachment): Attachment => {
    const { [key]: _, ...others } = file.values ?? {};
    const values = text && value !== null ? { ...others, [key]: value } : others;
    return compact({ ...file, values: Object.keys(values).length ? values : undefined });
  };
  await changeAttachments(app, list => list.map(file => (file.id === id ? changed(file) : file)));
}

export async function createFolder(app: AppWindow, path: string) {
  if (!mayAttach(app)) return;
  const hadFolders = app.get(documentState).extras.portfolio?.tree;
  app.doc.updateBoth(withFolder(path));
  const name = lastName(path);
  setStatus(
    app,
    hadFolders
      ? t('Dossier « {name} » créé : pensez à enregistrer le document.', { name })
      : t(
          'Dossier « {name} » créé. Le porte-documents range désormais ses fichiers dans des dossiers selon la norme PDF, que les autres lecteurs PDF montrent aussi : pensez à enregistrer le document.',
          { name },
        ),
  );
}

/** The folder goes with all that is in it. */
export async function removePortfolioFolder(app: AppWindow, path: string) {
  if (!mayAttach(app)) return;
  const name = lastName(path);
  const files = (await loadAttachments(app)).filter(({ folder }) => isInFolder(folder, path));
  const count = files.length;
  const agrees =
    count === 0 ||
    (await askConfirm({
      title: t('Retirer le dossier'),
      message: t('Retirer le dossier « {name} » et ses {count} fichier(s) du porte-documents ?', { name, count }),
      confirm: t('Retirer'),
    }));
  if (!agrees) return;
  await changeAttachments(
    app,
    list => removeFolder(list, [], path).attachments,
    withLayout(layout =>
      compact({ ...layout, folders: layout.folders && removeFolder([], layout.folders, path).folders }),
    ),
  );
  await tellOfCover(app, files, t('Dossier « {name} » retiré (Ctrl+Z pour annuler).', { name }));
}
