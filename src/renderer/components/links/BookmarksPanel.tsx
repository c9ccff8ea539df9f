import './BookmarksPanel.css';
import { use, useState } from 'react';
import type { Bookmark } from '../../../core/document/bookmarks';
import { t } from '../../i18n';
import type { IconName } from '../../icons/Icon';
import { type BookmarkPrefs, saveBookmarkPrefs, useBookmarkPrefs } from '../../state/links';
import { useAppWindow } from '../../window/hooks';
import { IconButton } from '../kit/controls/Button';
import { buttonBar, pressable } from '../kit/controls/buttonBar';
import { optionsOf } from '../kit/controls/fields';
import { ContextMenu } from '../kit/menus/Menu';
import { MenuButton } from '../kit/menus/MenuButton';
import { PanelCloseContext, PanelTitle } from '../kit/PanelTitle';
import { BookmarkList } from './BookmarkList';
import { openBookmarkProperties } from './newBookmarks';
import { type BookmarkTree, useBookmarkTree } from './useBookmarkTree';

export function BookmarksPanel() {
  const app = useAppWindow();
  const close = use(PanelCloseContext);
  const bookmarks = useBookmarkTree();
  const { hideAfterUse } = useBookmarkPrefs();
  const [menu, setMenu] = useState<{ x: number; y: number } | null>(null);
  const { tree, lines, editable } = bookmarks;

  function go(bookmark: Bookmark) {
    void import('../actions/followLinks').then(({ goToBookmark }) => goToBookmark(app, bookmark));
    if (hideAfterUse) close?.();
  }
  const entry = (label: string, onClick: () => unknown) => ({ label, onClick, disabled: !editable });
  return (
    <div className="bookmarks-panel">
      <PanelTitle>{t('Signets')}</PanelTitle>
      <Toolbar bookmarks={bookmarks} />
      {lines.length > 0 ? (
        <BookmarkList bookmarks={bookmarks} onGo={go} onMenu={setMenu} />
      ) : (
        <p className="hint">
          {tree
            ? t(
                "Ce document n'a pas de signets. Pour en ajouter un, affichez la page voulue puis cliquez sur le premier bouton ci-dessus.",
              )
            : t('Lecture…')}
        </p>
      )}
      {menu && (
        <ContextMenu
          {...menu}
          items={[
            entry(t('Propriétés…'), () => openBookmarkProperties(app)),
            entry(t('Renommer'), () => bookmarks.startRenaming()),
            entry(t('Viser la page affichée'), bookmarks.retarget),
            entry(t('Nouveau signet après celui-ci'), bookmarks.add),
            entry(t('Supprimer'), bookmarks.remove),
          ]}
          onClose={() => setMenu(null)}
        />
      )}
    </div>
  );
}

const SIZES = optionsOf<BookmarkPrefs['size']>({ small: t('petite'), normal: t('normale'), large: t('grande') });

function Toolbar({ bookmarks }: { bookmarks: BookmarkTree }) {
  const app = useAppWindow();
  const prefs = useBookmarkPrefs();
  const { selected, editable, shift } = bookmarks;
  const isLast = selected && selected.index === selected.siblings.length - 1;
  const tools: [IconName, label: string, enabled: unknown, run: () => unknown][] = [
    ['bookmarkFromSelection', t('Nouveau signet sur la page affichée'), true, bookmarks.add],
    ['rename', t('Renommer (F2)'), selected, () => bookmarks.startRenaming()],
    ['delete', t('Supprimer, avec ses sous-signets (Suppr)'), selected, bookmarks.remove],
    ['arrowUp', t('Monter (Alt+Haut)'), selected?.index, () => shift('up')],
    ['arrowDown', t('Descendre (Alt+Bas)'), selected && !isLast, () => shift('down')],
    ['indentMore', t('Abaisser d’un niveau (sous le signet précédent)'), selected?.index, () => shift('indent')],
    ['indentLess', t('Hausser d’un niveau'), selected?.parent, () => shift('outdent')],
    ['destinations', t('Faire pointer ce signet sur la page affichée'), selected, bookmarks.retarget],
  ];
  const flag = (field: 'highlightCurrent' | 'wrap' | 'hideAfterUse', label: string) => ({
    label,
    checked: prefs[field],
    stays: true,
    onClick: () => saveBookmarkPrefs({ ...prefs, [field]: !prefs[field] }),
  });

  return (
    <div role="toolbar" aria-label={t('Modifier les signets')} className="bookmark-tools" {...buttonBar('horizontal')}>
      {tools.map(([icon, label, enabled, run]) => (
        <IconButton key={icon} icon={icon} label={label} {...pressable(editable && !!enabled, run)} />
      ))}
      <MenuButton
        label={t('Options')}
        title={t('Options du volet Signets')}
        items={[
          { label: t('Nouveau signet (page affichée)'), disabled: !editable, onClick: bookmarks.add },
          {
            label: t('Propriétés du signet…'),
            disabled: !editable || !selected,
            onClick: () => openBookmarkProperties(app),
          },
          { label: t('Tout déplier'), onClick: () => bookmarks.expandAll(true) },
          { label: t('Tout replier'), onClick: () => bookmarks.expandAll(false) },
          null,
          flag('highlightCurrent', t('Surligner le signet de la page affichée')),
          flag('wrap', t('Titres longs sur plusieurs lignes')),
          flag('hideAfterUse', t('Masquer le volet après avoir suivi un signet')),
          t('Taille du texte'),
          ...SIZES.map(({ value: size, label }) => ({
            label,
            checked: prefs.size === size,
            stays: true,
            onClick: () => saveBookmarkPrefs({ ...prefs, size }),
          })),
        ]}
      />
    </div>
  );
}
