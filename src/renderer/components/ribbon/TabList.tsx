import { type CSSProperties, useLayoutEffect, useRef, useState } from 'react';
import { nextRibbonTabLevel, RIBBON_TAB_PADDINGS, type TabLevel } from '../../../core/ribbon/ribbonTabsFit';
import { t } from '../../i18n';
import { classes } from '../kit/classes';
import { Button } from '../kit/controls/Button';
import { ScrollArrows } from '../kit/lists/ScrollArrows';
import { useScrollArrows } from '../kit/lists/useScrollArrows';
import { useMeasure } from '../kit/useMeasure';

export interface FileButtonProps {
  onFile(): void;
}

interface TabListProps extends FileButtonProps {
  tabs: readonly { id: string; label: string; contextual?: boolean }[];
  shownId?: string;
  title?: string;
  onClick(id: string): void;
  onDoubleClick(): void;
}

/** "File" and the tabs. Short of room, the search box narrows first; then the names move closer; at last they scroll. */
export function TabList({ tabs, shownId, title, onFile, onClick, onDoubleClick }: TabListProps) {
  const list = useRef<HTMLDivElement>(null);
  const [level, setLevel] = useState<TabLevel>(0);
  const { reveal, ...arrows } = useScrollArrows(list, true, '.active');
  const padding = { '--tab-padding': `${RIBBON_TAB_PADDINGS[level]}px` } as CSSProperties;
  const row = () => list.current?.closest('.ribbon-row');

  useMeasure(
    () => [row(), list.current],
    () => {
      if (!list.current) return;
      const { scrollWidth, clientWidth } = list.current;
      const search = row()?.querySelector('.ribbon-search');
      const spare = search ? search.clientWidth - Number.parseFloat(getComputedStyle(search).minWidth) : 0;
      const slack = (row()?.querySelector(':scope > .spacer')?.clientWidth ?? 0) + spare;
      setLevel(nextRibbonTabLevel(level, { overflow: scrollWidth - clientWidth, slack, count: tabs.length + 1 }));
    },
  );
  useLayoutEffect(() => reveal(list.current?.querySelector(`[data-tab="${shownId}"]`) ?? null), [reveal, shownId]);

  return (
    <>
      <Button className="ribbon-file" style={padding} tabIndex={-1} onClick={onFile}>
        {t('Fichier')}
      </Button>
      <div className="scroll-frame">
        <div
          ref={list}
          className="scroll-row ribbon-tab-list"
          role="tablist"
          style={padding}
          onFocus={({ target }) => reveal(target)}
        >
          {tabs.map(({ id, label, contextual }) => (
            <Button
              key={id}
              kind="plain"
              role="tab"
              className={classes('ribbon-tab', id === shownId && 'active', contextual && 'contextual')}
              data-tab={id}
              aria-selected={id === shownId}
              tabIndex={id === shownId ? 0 : -1}
              title={title}
              onClick={() => onClick(id)}
              onDoubleClick={onDoubleClick}
            >
              {label}
            </Button>
          ))}
        </div>
        <ScrollArrows {...arrows} />
      </div>
    </>
  );
}
