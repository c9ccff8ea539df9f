import type { CommandId } from '../../commands';
import { t } from '../../i18n';
import { documentState } from '../../state/document/document';
import { authorRights } from '../../state/document/protection';
import { pageDialogs } from '../../state/pages/pageDialogs';
import { pagesUi } from '../../state/pages/pages';
import type { AppWindow } from '../../window/appWindow';
import { moveSelectionTo } from '../pages/arrangePages';
import type { ThumbMenuItem } from './Thumbnails';

/** For the selected pages, but for the properties: they are those of the page at this index. */
export function thumbnailMenu(app: AppWindow, index: number): ThumbMenuItem[] {
  const { pages, following } = app.get(documentState);
  const command = (id: CommandId, label: string, separator = false) => ({
    label,
    separator,
    disabled: !app.enabled(id),
    run: () => app.command(id),
  });
  const cannotMove = following || app.get(authorRights).assemblyDenied;
  const move = (position: number, label: string, separator = false) => ({
    label,
    separator,
    disabled: cannotMove,
    run: () => moveSelectionTo(app, position),
  });
  return [
    command('rotateRight', t('Pivoter à droite')),
    command('rotateLeft', t('Pivoter à gauche')),
    move(0, t('Déplacer au début'), true),
    move(pages.length, t('Déplacer à la fin')),
    {
      label: t('Déplacer vers la page…'),
      disabled: cannotMove,
      run: () => app.set(pageDialogs, { open: 'movePages' }),
    },
    command('duplicate', t('Dupliquer'), true),
    command('insertBlank', t('Insérer des pages blanches…')),
    command('extract', t('Extraire…')),
    command('delete', t('Supprimer')),
    command('crop', t('Recadrer…'), true),
    {
      label: t('Numéroter les pages…'),
      disabled: !app.enabled('pageLabels'),
      run: () => app.set(pageDialogs, { open: 'numberSelection' }),
    },
    {
      label: t('Propriétés de la page…'),
      disabled: !!following,
      run: () => app.set(pagesUi, { properties: pages[index]?.id ?? null }),
    },
  ];
}
