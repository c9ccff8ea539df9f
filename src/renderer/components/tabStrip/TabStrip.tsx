/*
 * Draws the documents of a window as a row of tabs that can be clicked, dragged, scrolled and
 * closed. The tabs and windows come from `tabsState`; clicks and menu entries go out as requests
 * to `platform.tabs`, and the row changes when that state does. Dragging runs through `tabDrags`,
 * whose `position` tells where to draw the drop mark. The strip itself remembers which tab has its
 * menu open, and where.
 */
import './TabStrip.css';
import { type DragEvent, useLayoutEffect, useRef, useState } from 'react';
import type { TabsState } from '../../../bridge/tabs';
import { splitTabTitle } from '../../../core/tabs/tabTitle';
import { t } from '../../i18n';
import { Icon } from '../../icons/Icon';
import { loadOpenMode, tabsState } from '../../state/frame/tabs';
import { useAppWindow, useSlice } from '../../window/hooks';
import { classes } from '../kit/classes';
import { IconButton } from '../kit/controls/Button';
import { ScrollArrows } from '../kit/lists/ScrollArrows';
import { useScrollArrows } from '../kit/lists/useScrollArrows';
import { ContextMenu } from '../kit/menus/Menu';
import { focusText, keepTextFocus } from '../kit/typedBox/takeFocus';
import { endTabDrag, startTabDrag, tabDrop } from './tabDrags';

type Tab = TabsState['tabs'][number];

/** The tabs of this window. It changes nothing itself: it asks the core, and shows what that answers. */
export function TabStrip() {
  const { platform } = useAppWindow();
  const { tabs, windows } = useSlice(tabsState);
  // Counts the gaps between tabs. With three tabs, 0 to 2 mark the tab that the drop would come
  // before; 3 is the end and is drawn behind the last tab.
  const { position } = useSlice(tabDrop);
  const [menu, setMenu] = useState<{ id: number; x: number; y: number } | null>(null);
  const list = useRef<HTMLDivElement>(null);
  // A single tab is shown where it could be dragged to another window.
  const shown = tabs.length > 1 || (windows.length > 1 && loadOpenMode() === 'tabs');
  const { reveal, ...arrows } = useScrollArrows(list, shown, '.active');
  // An id and not the tab itself, so that the effect below runs when another tab becomes active,
  // but not for a mere change of title.
  const activeId = tabs.find(tab => tab.active)?.id;
  // biome-ignore lint/correctness/useExhaustiveDependencies: another tab is to be in view
  useLayoutEffect(() => reveal(list.current?.querySelector('.active') ?? null), [reveal, activeId]);
  // Stands after the hooks, since React needs the same ones at each render, shown or not.
  if (!shown) return null;

  // Every tab gets all the titles, because `splitTabTitle` takes them along with its own.
  const titles = tabs.map(({ title }) => title);
  const hint = t(
    "Glisser l'onglet hors de la fenêtre pour l'ouvrir dans une fenêtre à part (clic droit : côte à côte).",
  );
  function drag(event: DragEvent, { id }: Tab) {
    // A menu left open would stay where it was while its tab is dragged away.
    setMenu(null);
    startTabDrag(event, id);
  }

  return (
    <nav className="scroll-frame doc-tabs" aria-label={t('Documents ouverts')} onMouseDown={keepTextFocus}>
      <div ref={list} className="scroll-row">
        {tabs.map((tab, index) => (
          // biome-ignore lint/a11y/noStaticElementInteractions lint/a11y/useKeyWithClickEvents: the keyboard has Ctrl+Tab
          <div
            key={tab.id}
            className={classes(
              'doc-tab',
              tab.active && 'active',
              tab.isInBatch && 'in-batch',
              position === index && 'drop-before',
              position === tabs.length && index === position - 1 && 'drop-after',
            )}
            aria-current={tab.active}
            title={[fullTitle(tab), tab.isInBatch && t('Traitement par lots en cours'), hint]
              .filter(Boolean)
              .join('\n')}
            draggable
            onDragStart={event => drag(event, tab)}
            onDragEnd={() => endTabDrag(platform.tabs)}
            onClick={() => {
              // Whoever comes back goes on typing.
              focusText();
              // The active tab needs no request, but a click on it still gives the focus back to
              // the text.
              if (!tab.active) platform.tabs.activate(tab.id);
            }}
            onMouseDown={press => press.button === 1 && press.preventDefault()}
            onAuxClick={({ button }) => button === 1 && platform.tabs.close(tab.id)}
            onContextMenu={click => {
              // Keeps the browser's menu away, so that only the tab's own opens.
              click.preventDefault();
              setMenu({ id: tab.id, x: click.clientX, y: click.clientY });
            }}
          >
            <Icon name={tab.isInBatch ? 'batch' : tab.hasDoc ? 'pdfFile' : 'home'} />
            <TabTitle {...tab} titles={titles} />
            <IconButton
              icon="dismiss"
              label={t('Fermer « {title} »', { title: fullTitle(tab) })}
              onClick={click => {
                // The button lies inside the tab. Without this the click would go on to the tab
                // and ask to activate the one that is being closed.
                click.stopPropagation();
                platform.tabs.close(tab.id);
              }}
            />
          </div>
        ))}
      </div>
      <ScrollArrows {...arrows} />
      {menu && <TabMenu {...menu} onClose={() => setMenu(null)} />}
    </nav>
  );
}

/**
 * With a folder, `plan.pdf` becomes `plan.pdf (Travaux)`; without one the title stands alone. The
 * tooltip and the label of the close button both use it.
 */
const fullTitle = ({ title, folder }: Tab) => (folder ? `${title} (${folder})` : title);

function TabTitle({ title, folder, dirty, titles }: Tab & { titles: readonly string[] }) {
  // A tail or an extension that is empty gets no element of its own.
  const { head, tail, extension } = splitTabTitle(title, titles);
  return (
    <span className="doc-tab-title">
      {dirty && (
        <span role="img" aria-label={t('modifié')}>
          {'• '}
        </span>
      )}
      <span className="head">{head}</span>
      {tail && <span className="tail">{tail}</span>}
      {extension && <span className="extension">{extension}</span>}
      {folder && <span className="folder">{folder}</span>}
    </span>
  );
}

/**
 * The id serves the requests, while the place and `onClose` are passed on to the menu unchanged.
 * The tabs and windows are read from the state here, so an open menu follows their changes.
 */
function TabMenu({ id, ...menu }: { id: number; x: number; y: number; onClose(): void }) {
  const requests = useAppWindow().platform.tabs;
  const { tabs, windows } = useSlice(tabsState);
  // One entry for each window but this one. A window with three tabs is listed with `(3 onglets)`
  // after its title, and one with a single tab without a count. Its `id` is renamed, since `id` is
  // already the tab's.
  const moves = windows
    .filter(({ current }) => !current)
    .map(({ id: window, title, tabCount: n }) => ({
      label: t('Déplacer vers « {title} »', { title }) + (n > 1 ? ` ${t('({n} onglets)', { n })}` : ''),
      onClick: () => requests.moveToWindow(id, window),
    }));
  // With a single tab, detaching and side by side become `false` in the list: both need another
  // tab in this window. Moving to another window and closing remain.
  return (
    <ContextMenu
      {...menu}
      items={[
        tabs.length > 1 && { label: t('Déplacer dans une nouvelle fenêtre'), onClick: () => requests.detach(id) },
        tabs.length > 1 && { label: t('Afficher côte à côte'), onClick: () => requests.sideBySide(id) },
        ...moves,
        null,
        { label: t("Fermer l'onglet"), onClick: () => requests.close(id) },
      ]}
    />
  );
}
