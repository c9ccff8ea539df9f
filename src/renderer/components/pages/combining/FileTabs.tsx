import { useLayoutEffect, useRef } from 'react';
import { clamp } from '../../../../shared/clamp';
import { t } from '../../../i18n';
import { TabList } from '../../kit/dialogs/Tabs';
import { ScrollArrows } from '../../kit/lists/ScrollArrows';
import { useScrollArrows } from '../../kit/lists/useScrollArrows';
import type { ListedFile } from './fileList';

interface FileTabsProps {
  files: readonly ListedFile[];
  selected: string | undefined;
  onSelect(key: string): void;
}

/** A browser needs long for hundreds of tabs, and nobody finds one among them. */
const MOST_SHOWN = 40;

/** The tabs around the selected one. */
function shownTabs({ files, selected }: Pick<FileTabsProps, 'files' | 'selected'>) {
  const at = files.findIndex(({ key }) => key === selected);
  const first = clamp(at - MOST_SHOWN / 2, 0, Math.max(files.length - MOST_SHOWN, 0));
  return files.slice(first, first + MOST_SHOWN);
}

const CURRENT = '[aria-selected="true"]';

/** The files of the list above the pages, in one row that scrolls. */
export function FileTabs({ files, selected, onSelect }: FileTabsProps) {
  const row = useRef<HTMLDivElement>(null);
  const { reveal, ...arrows } = useScrollArrows(row, true, CURRENT);
  // biome-ignore lint/correctness/useExhaustiveDependencies: another tab is the current one
  useLayoutEffect(() => reveal(row.current?.querySelector(CURRENT) ?? null), [reveal, selected]);
  return (
    <div className="scroll-frame combine-tabs">
      <TabList
        row={row}
        label={t('Documents de la liste')}
        current={selected ?? ''}
        tabs={shownTabs({ files, selected }).map(({ key, name }) => [key, name] as const)}
        onChange={onSelect}
      />
      <ScrollArrows {...arrows} />
    </div>
  );
}
