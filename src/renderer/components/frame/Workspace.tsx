import './Workspace.css';
import { type PointerEvent, type ReactNode, Suspense, useCallback, useDeferredValue } from 'react';
import { t } from '../../i18n';
import { PANELS } from '../../panels';
import { hasDoc } from '../../state/document/document';
import { panelState, panelWidth, panelWidths } from '../../state/frame/panels';
import { railLocation, useRailPrefs } from '../../state/frame/rail';
import { provided } from '../../window/feature';
import { useAppWindow, useSlice } from '../../window/hooks';
import { classes } from '../kit/classes';
import { followPointer } from '../kit/gestures/followPointer';
import { PanelCloseContext } from '../kit/PanelTitle';
import { useAfterPictures } from '../kit/pages/useAfterPictures';
import { SideRail } from '../sideRail/SideRail';

/** The document, with the rail and the open panel beside it. All are made before it comes, and seen once it is there. */
export function Workspace({ children }: { children: ReactNode }) {
  const isThere = useSlice(hasDoc);
  return (
    <div className={classes('workspace', !isThere && 'awaits-document')}>
      <SideRail />
      <OpenPanel isThere={isThere} />
      <main>{children}</main>
    </div>
  );
}

function OpenPanel({ isThere }: { isThere: boolean }) {
  const app = useAppWindow();
  const { panels } = useSlice(provided);
  const { open } = useSlice(panelState);
  const width = useSlice(panelWidth);
  const prefs = useRailPrefs(useSlice(railLocation));
  const close = useCallback(() => app.set(panelState, { open: null }), [app]);
  // The place of the panel is kept: neither the pages wait for what is in it, nor what lies over them.
  const isFilled = useAfterPictures(useAfterPictures(useDeferredValue(isThere, false) && isThere));
  const Panel = open && panels[open];
  if (!Panel) return null;

  const right = prefs.right.includes(open);
  return (
    <aside
      key={open}
      className={classes(`panel panel-${open}`, right && 'panel-right')}
      style={{ width }}
      aria-label={PANELS[open].label}
    >
      <div>
        <PanelCloseContext value={close}>
          {/* What is typed right after Ctrl+F is for the search. */}
          <Suspense>{(isFilled || (isThere && open === 'search')) && <Panel />}</Suspense>
        </PanelCloseContext>
      </div>
      {open !== 'pages' && <PanelGrip right={right} onWidth={width => app.set(panelWidths, { [open]: width })} />}
    </aside>
  );
}

const LEAST_WIDTH = 200;
const LEFT_FOR_RAIL_AND_VIEW = 444;

function PanelGrip({ right, onWidth }: { right: boolean; onWidth(width: number): void }) {
  function resize(press: PointerEvent) {
    const width = press.currentTarget.parentElement?.offsetWidth ?? 0;
    press.preventDefault();
    press.currentTarget.setPointerCapture(press.pointerId);
    followPointer(press, {
      move: (_, dx) =>
        onWidth(
          Math.round(Math.max(LEAST_WIDTH, Math.min(width + (right ? -dx : dx), innerWidth - LEFT_FOR_RAIL_AND_VIEW))),
        ),
    });
  }
  return <div className="panel-grip" title={t('Glisser pour changer la largeur du volet')} onPointerDown={resize} />;
}
