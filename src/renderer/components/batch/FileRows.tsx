import { type KeyboardEvent, useMemo, useState } from 'react';
import { flushSync } from 'react-dom';
import { outputName } from '../../../core/batch/outputs';
import type { SequenceSettings } from '../../../core/batch/sequence';
import { folderOf, pathIn } from '../../../shared/fileName';
import { t } from '../../i18n';
import { describeLoadError } from '../../pdf/opening/describeLoadError';
import { batchChoices, batchFiles, batchRun } from '../../state/batch/batch';
import { keyOf, type ListedFile, moved, movedTo, withCheck, without } from '../../state/batch/fileList';
import { useAppWindow, useSlice } from '../../window/hooks';
import { LongList } from '../kit/LongList';
import { useRowMoves } from '../kit/useRowMoves';
import { FileRow, type RowActions } from './FileRow';
import { openResult } from './openResult';

/** Where the result of a file goes, in words for its tooltip. */
function targetText({ location, name }: ListedFile, settings: SequenceSettings) {
  const { mail, askEach, sameFolder, folder, output, prefix, suffix } = settings;
  if (mail) return t('joint à un nouvel e-mail, sans être enregistré');
  if (askEach) return t('demandé à l’enregistrement');
  const target = sameFolder ? folderOf(location) : folder;
  return target ? pathIn(target, outputName(name, output, prefix, suffix)) : '';
}

export function FileRows() {
  const app = useAppWindow();
  const { files, checked, ranges, selected } = useSlice(batchFiles);
  const settings = useSlice(batchChoices, ({ settings }) => settings);
  const phase = useSlice(batchRun, ({ phase }) => phase);
  const statuses = useSlice(batchRun, ({ statuses }) => statuses);
  /** While nobody looks at others, the files that are being worked on stay in view. */
  const [isFollowed, setFollowed] = useState(true);
  const last =
    phase === 'running' && isFollowed && files.findLast(file => statuses.get(keyOf(file))?.state === 'running');
  const look = () => setFollowed(false);
  const meant = useRowMoves<string>();
  const rows = useMemo(
    () => files.map((file, index) => ({ key: keyOf(file), likelyHeight: phase === 'setup' ? 32 : 48, file, index })),
    [files, phase],
  );

  const select = (selected: string) => app.set(batchFiles, { selected });
  const attempt = (action: Promise<unknown>) =>
    action.catch(error => app.set(batchRun, { message: describeLoadError(error) }));
  // biome-ignore lint/correctness/useExhaustiveDependencies: all that they use stays the same
  const actions = useMemo(
    (): RowActions => ({
      onSelect: select,
      onCheck: (key, isChecked) => app.set(batchFiles, withCheck(app.get(batchFiles), key, isChecked)),
      onMove(key, by, click) {
        const row = meant(key, by, click);
        app.set(batchFiles, { ...moved(app.get(batchFiles), row, by), selected: row });
      },
      onDrop: (key, targetKey) =>
        app.set(batchFiles, { ...movedTo(app.get(batchFiles), key, targetKey), selected: key }),
      onRemove: removed =>
        app.set(
          batchFiles,
          without(app.get(batchFiles), key => key === removed),
        ),
      onOpen: location => attempt(openResult(app, location)),
      onShow: location => attempt(app.platform.showInFolder(location)),
    }),
    [],
  );

  /** The arrows go on in the same column. */
  function takeKey(press: KeyboardEvent<HTMLElement>) {
    const step = { ArrowUp: -1, ArrowDown: 1 }[press.key];
    const { currentTarget: list, target } = press;
    if (press.ctrlKey || press.altKey || press.shiftKey || !(target instanceof HTMLElement)) return;
    const at = files.findIndex(file => keyOf(file) === selected);
    const column = target instanceof HTMLInputElement ? 'input' : '.batch-file > button';
    const focusSelected = () => list.querySelector<HTMLElement>(`.selected ${column}`)?.focus();
    if (step) {
      const next = files[at + step];
      if (next) flushSync(() => select(keyOf(next)));
    } else if (press.key === 'Delete' && phase === 'setup' && selected) flushSync(() => actions.onRemove(selected));
    else return;
    press.preventDefault();
    focusSelected();
  }

  return (
    <LongList
      role="list"
      aria-label={t('Fichiers à traiter')}
      className="batch-list"
      rows={rows}
      selectedKey={last ? keyOf(last) : selected}
      arrangement={phase}
      onKeyDown={takeKey}
      onWheel={look}
      onPointerDown={look}
    >
      {({ key, file, index }) => (
        <FileRow
          file={file}
          phase={phase}
          isFirst={index === 0}
          isLast={index === files.length - 1}
          isSelected={key === selected}
          isChecked={checked.has(key)}
          range={ranges.get(key)}
          status={statuses.get(key)}
          target={targetText(file, settings)}
          actions={actions}
        />
      )}
    </LongList>
  );
}
