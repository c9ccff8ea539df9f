import { memo, useLayoutEffect, useRef } from 'react';
import { t } from '../../../i18n';
import { ScrollArrows } from '../../kit/ScrollArrows';
import { TabList } from '../../kit/Tabs';
import { useScrollArrows } from '../../kit/useScrollArrows';
import type { ListedFile } from './fileList';

interface FileTabsProps {
  files: readonly ListedFile[];
  selected: string | undefined;
  onSelect(key: string): void;
}

const CURRENT = '[aria-selected="true"]';

/** The files of the list above the pages, in one row that scrolls. */
export const FileTabs = memo(({ files, selected, onSelect }: FileTabsProps) => {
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
        tabs={files.map(({ key, name }) => [key, name] as const)}
        onChange={onSelect}
      />
      <ScrollArrows {...arrows} />
    </div>
  );
});
