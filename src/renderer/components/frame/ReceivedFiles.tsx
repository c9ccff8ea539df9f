import { useEffect, useState } from 'react';
import type { PlatformFile } from '../../../bridge/documents';
import { formatSize } from '../../../shared/quantities';
import { t, units } from '../../i18n';
import { useAppWindow } from '../../window/hooks';
import { Checkbox } from '../kit/fields';

/** Until the viewer takes this place: the files waiting for this tab, then those that arrive while it is open. */
export function ReceivedFiles() {
  const { platform } = useAppWindow();
  const [files, setFiles] = useState<PlatformFile[]>([]);
  const [failures, setFailures] = useState<string[]>([]);
  const [dirty, setDirty] = useState(false);
  const first = files[0];

  useEffect(
    () =>
      platform.onOpenDocuments(
        documents => setFiles(known => [...known, ...documents.flat()]),
        error => setFailures(known => [...known, error.message]),
      ),
    [platform],
  );
  useEffect(() => {
    platform.setDirty(dirty, first?.name ?? '', first !== undefined, first?.location);
  }, [platform, dirty, first]);

  return (
    <div className="received-files">
      {files.length === 0 && <p>{t('Aucun document ouvert.')}</p>}
      {files.map(file => (
        <p key={file.location ?? file.name}>
          <strong>{file.name}</strong> {units(formatSize(file.bytes.length))}
        </p>
      ))}
      {first && <Checkbox label={t('Modifications non enregistrées')} checked={dirty} onChange={setDirty} />}
      {failures.map(failure => (
        <p key={failure} className="trouble" role="alert">
          {failure}
        </p>
      ))}
    </div>
  );
}
