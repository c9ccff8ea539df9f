import { useMemo } from 'react';
import type { SequenceSettings } from '../../../core/batch/sequence';
import { outputName } from '../../../core/document/outputs';
import { fileName, folderOf, pathIn } from '../../../shared/fileName';
import { groupBy } from '../../../shared/groupBy';
import { t } from '../../i18n';
import { batchChoices, batchFiles, batchRun, batchWork } from '../../state/batch/batch';
import { keyOf, type ListedFile } from '../../state/batch/fileList';
import { useSlice } from '../../window/hooks';
import { FileRows } from '../files/list/FileRows';
import { BatchFileRow } from './BatchFileRow';

/** Where the result of a file goes, in words for its tooltip. */
function targetText({ location, name }: ListedFile, settings: SequenceSettings) {
  const { mail, askEach, sameFolder, folder, output, prefix, suffix } = settings;
  if (mail) return t('joint à un nouvel e-mail, sans être enregistré');
  if (askEach) return t('demandé à l’enregistrement');
  const target = sameFolder ? folderOf(location) : folder;
  return target ? pathIn(target, outputName(name, output, prefix, suffix)) : '';
}

export function BatchFileRows() {
  const { files, checked, ranges } = useSlice(batchFiles);
  const byName = useMemo(() => groupBy(files, ({ name }) => name), [files]);
  const settings = useSlice(batchChoices, ({ settings }) => settings);
  const { phase, statuses } = useSlice(batchRun);
  return (
    <FileRows work={batchWork} label={t('Fichiers à traiter')} isOpen={phase === 'setup'}>
      {row => {
        const key = keyOf(row.file);
        return (
          <BatchFileRow
            {...row}
            phase={phase}
            isChecked={checked.has(key)}
            range={ranges.get(key)}
            status={statuses.get(key)}
            target={targetText(row.file, settings)}
            folder={(byName.get(row.file.name)?.length ?? 0) > 1 ? fileName(folderOf(row.file.location)) : undefined}
          />
        );
      }}
    </FileRows>
  );
}
