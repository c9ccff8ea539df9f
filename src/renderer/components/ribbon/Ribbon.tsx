import './Ribbon.css';
import { type ReactNode, useEffect, useRef, useState } from 'react';
import { flushSync } from 'react-dom';
import { t } from '../../i18n';
import { classes } from '../kit/classes';
import { Button, IconButton } from '../kit/controls/Button';
import { keepTextFocus } from '../kit/typedBox/takeFocus';
import { PlaceButton, type Placing, RibbonGrip, useFloating } from './placing';
import { RibbonPanel } from './RibbonPanel';
import { takeRibbonKey } from './ribbonKeys';
import { type FileButtonProps, TabList } from './TabList';

export interface RibbonTab {
  id: string;
  label: string;
  /** The tab is there only while something is being formatted. */
  contextual?: boolean;
  /** The groups of the tab. */
  content: ReactNode;
}

interface RibbonProps extends Placing, FileButtonProps {
  tabs: readonly RibbonTab[];
  active: string;
  onActivate(id: string): void;
  /** Shows the tabs alone; a click on one shows its panel for a moment. */
  collapsed?: boolean;
  onToggleCollapsed?(): void;
  /** Shows nothing but a button that calls the ribbon back. */
  hidden?: boolean;
  onShow?(): void;
  search?: ReactNode;
}

/** Tabs of commands. It knows none of them, and its host keeps its state. */
export function Ribbon(props: RibbonProps) {
  const { collapsed = false, hidden, place = 'top', onActivate, onToggleCollapsed, onPlace } = props;
  const root = useRef<HTMLDivElement>(null);
  const shown = useShownTab(props);
  const [peek, setPeek] = usePeek(root, collapsed);
  const floating = place === 'floating' && !hidden;
  const { style, grab } = useFloating(root, floating, props);
  const docking = place === 'bottom' && 'docked-bottom';

  if (hidden)
    return (
      <div className={classes('ribbon ribbon-hidden', docking)}>
        <Button
          kind="plain"
          className="ribbon-show"
          icon="chevronDown"
          title={t('Afficher le ruban et les onglets (Ctrl+Maj+F1)')}
          onClick={props.onShow}
        >
          {t('Afficher le ruban')}
        </Button>
      </div>
    );

  function toggle() {
    setPeek(false);
    onToggleCollapsed?.();
  }

  return (
    <section
      ref={root}
      aria-label={t('Ruban')}
      className={classes('ribbon', collapsed && 'collapsed', peek && 'peek', floating && 'floating', docking)}
      style={style}
      onMouseDown={keepTextFocus}
      onKeyDown={press => takeRibbonKey(press, onActivate, () => flushSync(() => setPeek(collapsed)))}
    >
      {floating && <RibbonGrip onGrab={grab} onDock={() => onPlace?.('top')} />}
      <div className="ribbon-row">
        <TabList
          {...props}
          shownId={shown?.id}
          title={
            collapsed
              ? t('Clic : afficher le ruban un instant ; double-clic : le garder affiché (Ctrl+F1)')
              : onToggleCollapsed && t('Double-clic : réduire le ruban (Ctrl+F1)')
          }
          onClick={id => {
            setPeek(collapsed && !(peek && id === shown?.id));
            onActivate(id);
          }}
          onDoubleClick={toggle}
        />
        <span className="spacer" />
        {props.search}
        {onPlace && <PlaceButton place={place} onPlace={onPlace} />}
        {onToggleCollapsed && (
          <IconButton
            icon={collapsed ? 'chevronDown' : 'chevronUp'}
            label={collapsed ? t('Afficher le ruban (Ctrl+F1)') : t('Réduire le ruban (Ctrl+F1)')}
            onClick={toggle}
          />
        )}
      </div>
      {shown && (!collapsed || peek) && (
        <RibbonPanel key={shown.id} label={shown.label} onChoose={() => setPeek(false)}>
          {shown.content}
        </RibbonPanel>
      )}
    </section>
  );
}

/** When a contextual tab goes, the plain one that was shown before it comes back. */
function useShownTab({ tabs, active, onActivate }: RibbonProps) {
  const [lastPlain, setLastPlain] = useState<string>();
  const wanted = tabs.find(tab => tab.id === active);
  if (wanted && !wanted.contextual && active !== lastPlain) setLastPlain(active);
  const shown = wanted ?? tabs.find(tab => tab.id === lastPlain) ?? tabs[0];
  useEffect(() => {
    if (shown && !wanted) onActivate(shown.id);
  });
  return shown;
}

function usePeek(root: { current: Element | null }, collapsed: boolean) {
  const [peek, setPeek] = useState(false);
  if (peek && !collapsed) setPeek(false);
  useEffect(() => {
    if (!peek) return;
    const listening = new AbortController();
    const { signal } = listening;
    const closeFromOutside = ({ target }: Event) => root.current?.contains(target as Node) || setPeek(false);
    for (const type of ['pointerdown', 'focusin']) addEventListener(type, closeFromOutside, { capture: true, signal });
    addEventListener('keydown', ({ key }) => key === 'Escape' && setPeek(false), { signal });
    return () => listening.abort();
  }, [peek, root]);
  return [peek, setPeek] as const;
}
