/*
 * Builds the menu for the links of a page, and opens what its entries and the keys share. The
 * selection is read once while the entries are made, and that count decides which are disabled. A
 * click then goes to the functions of editLinks, which read the selection again.
 */
import type { ArrangeOperation } from '../../../../core/placed/arrangeLabels';
import { t } from '../../../i18n';
import { linksUi } from '../../../state/links';
import type { AppWindow } from '../../../window/appWindow';
import type { MenuEntry } from '../../kit/menus/Menu';
import {
  arrangeSelected,
  centerSelected,
  copySelected,
  cutSelected,
  linksOnPage,
  pasteLinks,
  removeSelected,
  selectedLinks,
  selectLinks,
} from './editLinks';

export function openProperties(app: AppWindow, pageId: string, linkId: string | undefined) {
  if (linkId) app.set(linksUi, { dialog: { pageId, linkId } });
}

/**
 * The answer tells `takeLinkKey` whether the key was used: false on a page without links.
 * Protected links are selected too.
 */
export function selectAllLinks(app: AppWindow, pageId: string) {
  const ids = linksOnPage(app, pageId).map(({ id }) => id);
  selectLinks(app, pageId, ids);
  return ids.length > 0;
}

/** What can be done with the links that are selected on a page. Null is a separating line. */
export function linkMenu(app: AppWindow, pageId: string): (MenuEntry | null)[] {
  const selected = selectedLinks(app);
  // Protected links count towards `least`, although moving passes over them: with two selected,
  // one of them protected, aligning is enabled but gets a single rectangle.
  const from = (least: number, label: string, onClick: () => unknown): MenuEntry => ({
    label,
    disabled: selected.length < least,
    onClick,
  });
  // With two links selected, `sameWidth` is enabled and `distributeVertical` is not, as spreading
  // needs a link between two others.
  const arrange = (label: string, operation: ArrangeOperation) =>
    from(operation.startsWith('distribute') ? 3 : 2, label, () => arrangeSelected(app, operation));
  // The properties are for one link, so `disabled` is set again after the spread; `from(1, …)`
  // alone would stay enabled with two selected.
  return [
    {
      ...from(1, t('Propriétés…'), () => openProperties(app, pageId, selected[0]?.id)),
      disabled: selected.length !== 1,
    },
    null,
    from(1, t('Couper (Ctrl+X)'), () => cutSelected(app)),
    from(1, t('Copier (Ctrl+C)'), () => copySelected(app)),
    {
      label: t('Coller (Ctrl+V)'),
      disabled: !app.get(linksUi).clipboard.length,
      onClick: () => pasteLinks(app, pageId),
    },
    from(1, t('Supprimer (Suppr)'), () => removeSelected(app)),
    {
      label: t('Tout sélectionner (Ctrl+A)'),
      disabled: !linksOnPage(app, pageId).length,
      onClick: () => selectAllLinks(app, pageId),
    },
    null,
    from(1, t('Centrer horizontalement sur la page'), () => centerSelected(app, 'horizontal')),
    from(1, t('Centrer verticalement sur la page'), () => centerSelected(app, 'vertical')),
    null,
    arrange(t('Aligner à gauche'), 'left'),
    arrange(t('Aligner à droite'), 'right'),
    arrange(t('Aligner en haut'), 'top'),
    arrange(t('Aligner en bas'), 'bottom'),
    arrange(t('Aligner les centres (colonne)'), 'centerHorizontal'),
    arrange(t('Aligner les centres (ligne)'), 'centerVertical'),
    null,
    arrange(t('Répartir horizontalement'), 'distributeHorizontal'),
    arrange(t('Répartir verticalement'), 'distributeVertical'),
    null,
    arrange(t('Même largeur'), 'sameWidth'),
    arrange(t('Même hauteur'), 'sameHeight'),
    arrange(t('Même taille'), 'sameSize'),
  ];
}
