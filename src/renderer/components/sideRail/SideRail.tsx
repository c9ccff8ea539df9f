import './SideRail.css';
import { type MouseEvent, useRef, useState } from 'react';
import { keyLabel, t } from '../../i18n';
import { isRailTool, RAIL_ITEMS, type RailId } from '../../panels';
import { pageCounts } from '../../state/document/document';
import { panelState, togglePanel } from '../../state/frame/panels';
import { railFit, railLocation, useRailPrefs } from '../../state/frame/rail';
import { searchFor } from '../../state/search/search';
import { chooseTool, toolSettings } from '../../state/tools';
import type { AppWindow } from '../../window/appWindow';
import { useAppWindow, useSlice } from '../../window/hooks';
import { Button, IconButton } from '../kit/controls/Button';
import { buttonBar } from '../kit/controls/buttonBar';
import { ContextMenu } from '../kit/menus/Menu';
import { useMeasure } from '../kit/useMeasure';
import { RAIL_IDS, RailMenu } from './RailMenu';

/** The marker and a panel take each other's place. */
function choose(app: AppWindow, id: RailId) {
  const highlighting = app.get(toolSettings).tool === 'highlight';
  if (isRailTool(id)) {
    chooseTool(app, highlighting && id === 'highlight' ? 'select' : id);
    // The panel stays where the tool was refused.
    if (id === 'highlight' && app.get(toolSettings).tool === id) app.set(panelState, { open: null });
  } else {
    if (highlighting) chooseTool(app, 'select');
    if (id === 'search' && app.get(panelState).open !== id) searchFor(app);
    else togglePanel(app, id);
  }
}

/** The icons beside the document, which open the panels. Those that don't fit are in a menu at its end. */
export function SideRail() {
  const app = useAppWindow();
  const [rail, moreButton] = [useRef<HTMLElement>(null), useRef<HTMLButtonElement>(null)];
  const { hidden } = useRailPrefs(useSlice(railLocation));
  const { open } = useSlice(panelState);
  const tool = useSlice(toolSettings, settings => settings.tool);
  const commentCount = useSlice(pageCounts, counts => counts.commentCount);
  const ids = RAIL_IDS.filter(id => !hidden.includes(id));
  const [fit, setFit] = useState(Infinity);
  const [menu, setMenu] = useState<{ x: number; y: number; id?: RailId } | null>(null);
  const [more, setMore] = useState<{ x: number; y: number } | null>(null);
  useMeasure(
    () => [rail.current],
    () => setFit(railFit(rail.current?.clientHeight ?? 0, ids.length)),
  );

  const isPressed = (id: RailId) => id === (isRailTool(id) ? tool : open);
  const countOf = (id: RailId) => id === 'comments' && commentCount > 0 && commentCount;
  const overflow = ids.slice(fit);

  function openMenu(click: MouseEvent, id?: RailId) {
    click.preventDefault();
    click.stopPropagation();
    setMore(null);
    setMenu({ x: click.clientX, y: click.clientY, id });
  }
  function toggleMore({ currentTarget }: MouseEvent) {
    const { right, top } = currentTarget.getBoundingClientRect();
    setMore(more ? null : { x: right + 4, y: top });
  }

  return (
    <nav ref={rail} className="side-rail" aria-label={t('Volets')} {...buttonBar('vertical')} onContextMenu={openMenu}>
      {ids.slice(0, fit).map(id => {
        const { icon, label: name, shortcut } = RAIL_ITEMS[id];
        const label =
          id === 'highlight'
            ? t('Surligner : glisser sur le texte (cliquer à nouveau pour revenir à Sélectionner)')
            : name;
        return (
          <Button
            key={id}
            kind="plain"
            className="icon"
            icon={icon}
            aria-label={countOf(id) ? `${label}, ${commentCount}` : label}
            title={shortcut ? `${label} (${keyLabel(shortcut)})` : label}
            aria-pressed={isPressed(id)}
            onClick={() => choose(app, id)}
            onContextMenu={click => openMenu(click, id)}
          >
            {countOf(id) && <span className="rail-badge">{commentCount}</span>}
          </Button>
        );
      })}
      {overflow.length > 0 && (
        <IconButton
          ref={moreButton}
          icon="more"
          label={t('Autres volets')}
          aria-haspopup="menu"
          aria-expanded={!!more}
          aria-pressed={overflow.some(isPressed)}
          onClick={toggleMore}
        />
      )}
      {more && (
        <ContextMenu
          {...more}
          button={moreButton.current}
          items={overflow.map(id => ({
            icon: RAIL_ITEMS[id].icon,
            label: RAIL_ITEMS[id].label + (countOf(id) ? ` (${commentCount})` : ''),
            title: RAIL_ITEMS[id].label,
            checked: isPressed(id),
            onClick: () => choose(app, id),
            onContextMenu: click => openMenu(click, id),
          }))}
          onClose={() => setMore(null)}
        />
      )}
      {menu && <RailMenu {...menu} onClose={() => setMenu(null)} />}
    </nav>
  );
}
