/*
 * Describes the side panes and tells which of them this window offers. INFO is typed as a record
 * over Pane, so a new pane id doesn't compile until it has an entry here. The order of the tabs
 * comes from PANES, not from the order of the entries.
 */
import type { ComponentType } from 'react';
import { t } from '../../../i18n';
import type { IconName } from '../../../icons/Icon';
import { PANES, type Pane } from '../../../state/advancedEditor/editorUi';
import { useAppWindow } from '../../../window/hooks';
import { TrackPane } from '../changes/TrackPane';
import { StylesPane } from '../formats/StylesPane';
import { ClipArtPane } from '../objects/ClipArtPane';
import { GraphicsPane } from '../objects/GraphicsPane';
import { ExplorerPane } from './ExplorerPane';

interface PaneInfo {
  /**
   * Serves both as the text of the tab and as the accessible name of the open pane.
   */
  label: string;
  description: string;
  icon: IconName;
  View: ComponentType;
}

/** The panes. Each is in the folder of what it is about. */
const INFO: Readonly<Record<Pane, PaneInfo>> = {
  styles: {
    label: t('Styles'),
    description: t('Styles de paragraphe utilisés ; un clic applique le style'),
    icon: 'paragraph',
    View: StylesPane,
  },
  explorer: {
    label: t('Explorateur'),
    description: t('Plan du document : pages, paragraphes et objets'),
    icon: 'bookmarks',
    View: ExplorerPane,
  },
  graphics: {
    label: t('Graphiques'),
    description: t('Images d’origine, et images, tableaux, zones de texte et liens ajoutés'),
    icon: 'layers',
    View: GraphicsPane,
  },
  track: {
    label: t('Suivi'),
    description: t('Afficher la liste des modifications suivies'),
    icon: 'comments',
    View: TrackPane,
  },
  clipart: {
    label: t('ClipArt'),
    description: t('Bibliothèque d’images : un clic pose l’image sur la page courante'),
    icon: 'layers',
    View: ClipArtPane,
  },
};

/** In the order of their tabs. */
export function usePanes() {
  const { platform } = useAppWindow();
  // The clip art pane is offered only where the platform has clip art. Filtering keeps the order
  // of PANES, and each call makes a new list.
  return PANES.filter(id => id !== 'clipart' || platform.clipArt).map(id => ({ id, ...INFO[id] }));
}
