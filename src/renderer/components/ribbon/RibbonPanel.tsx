import { createContext, type MouseEvent, type ReactNode, use, useMemo, useRef, useState } from 'react';
import { flushSync } from 'react-dom';
import { COLLAPSED_WIDTH, fitRibbon, type RibbonFoldGroup, TIGHT_SLACK } from '../../../core/ribbon/ribbonFold';
import { t } from '../../i18n';
import { classes } from '../kit/classes';
import { usableControls } from '../kit/keys/focus';
import { ScrollArrows } from '../kit/lists/ScrollArrows';
import { useScrollArrows } from '../kit/lists/useScrollArrows';
import { useMeasure } from '../kit/useMeasure';
import { RibbonButton, type RibbonIcon } from './RibbonButton';

/** Left and right together. */
const PANEL_PADDING = 4;

/** Outside a panel no group folds. */
const CollapsedGroups = createContext<{ folded: readonly string[]; expand?(label: string): void }>({ folded: [] });

interface RibbonPanelProps {
  label: string;
  children: ReactNode;
  /** A command was clicked. */
  onChoose?(): void;
}

/** The groups of one tab. It remembers their widths, so each tab needs a panel of its own. */
export function RibbonPanel({ label, children, onChoose }: RibbonPanelProps) {
  const panel = useRef<HTMLDivElement>(null);
  const [fit, setFit] = useState({ fold: [] as readonly string[], tight: false });
  /** The group that the user has unfolded last stays open. */
  const [wanted, setWanted] = useState<string>();
  const [known] = useState(() => new Map<string, RibbonFoldGroup>());
  const hasJustUnfolded = useRef(false);
  const { reveal, ...arrows } = useScrollArrows(panel);

  useMeasure(
    () => [panel.current, ...groupsOf(panel.current)],
    () => {
      // A ribbon that is not on the screen has no widths.
      if (!panel.current?.clientWidth) return;
      const groups = groupsOf(panel.current).map(element => {
        const { label = '', keep, late } = element.dataset;
        const width = Math.ceil(element.getBoundingClientRect().width - 0.01);
        const isFolded = element.matches('.collapsed');
        const measured = isFolded ? { folded: width } : { open: width + (fit.tight ? TIGHT_SLACK : 0) };
        const group = { ...known.get(label), ...measured, label, keep: !!keep || label === wanted, late: !!late };
        known.set(label, group);
        return group;
      });
      const next = fitRibbon(groups, panel.current.clientWidth - PANEL_PADDING, COLLAPSED_WIDTH, TIGHT_SLACK);
      if (JSON.stringify(next) !== JSON.stringify(fit)) setFit(next);
    },
  );

  const folding = useMemo(
    () => ({
      folded: fit.fold,
      expand(label: string) {
        const group = groupsOf(panel.current).find(({ dataset }) => dataset.label === label) ?? null;
        const hadFocus = group?.contains(document.activeElement);
        flushSync(() => setWanted(label));
        hasJustUnfolded.current = true;
        reveal(group);
        if (hadFocus) usableControls(group)[0]?.focus();
      },
    }),
    [fit, reveal],
  );

  /** The second press of a double click on a folded group lands on a command that was not there before. */
  function skipSecondPress(press: MouseEvent) {
    if (press.detail < 2) hasJustUnfolded.current = false;
    if (!hasJustUnfolded.current) return;
    press.preventDefault();
    press.stopPropagation();
  }

  function noteCommand({ target }: MouseEvent) {
    if ((target as Element).closest('.ribbon-button:not(.has-menu, [aria-disabled]), .menu-item')) onChoose?.();
  }

  return (
    <div className="scroll-frame ribbon-panel-frame">
      {/* biome-ignore lint/a11y/useKeyWithClickEvents: the clicks are those of its buttons */}
      <div
        ref={panel}
        className={classes('scroll-row ribbon-panel', fit.tight && 'tight')}
        role="tabpanel"
        aria-label={label}
        onMouseDownCapture={skipSecondPress}
        onClickCapture={skipSecondPress}
        onClick={noteCommand}
      >
        <CollapsedGroups value={folding}>{children}</CollapsedGroups>
      </div>
      <ScrollArrows
        {...arrows}
        labels={[t('Faire défiler le ruban vers la gauche'), t('Faire défiler le ruban vers la droite')]}
      />
    </div>
  );
}

const groupsOf = (panel: Element | null) => [...(panel?.querySelectorAll<HTMLElement>(':scope > .ribbon-group') ?? [])];

interface RibbonGroupProps {
  /** No other group of the tab has this label. */
  label: string;
  /** Of the button into which it folds. */
  icon: RibbonIcon;
  /** The group never folds. */
  keep?: boolean;
  /** The group folds after all others. */
  late?: boolean;
  children?: ReactNode;
}

export function RibbonGroup({ label, icon, keep, late, children }: RibbonGroupProps) {
  const { folded, expand } = use(CollapsedGroups);
  const isFolded = folded.includes(label);
  return (
    // biome-ignore lint/a11y/useSemanticElements: it is no part of a form
    <section
      role="group"
      className={classes('ribbon-group', isFolded && 'collapsed')}
      aria-label={label}
      data-label={label}
      data-keep={keep || undefined}
      data-late={late || undefined}
    >
      {isFolded ? (
        <RibbonButton
          icon={icon}
          label={label}
          title={t('{label} : afficher ses commandes dans le ruban', { label })}
          opens
          onClick={() => expand?.(label)}
        />
      ) : (
        <>
          <div className="ribbon-controls">{children}</div>
          <p aria-hidden="true">{label}</p>
        </>
      )}
    </section>
  );
}
