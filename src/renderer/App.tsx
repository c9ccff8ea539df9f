import './App.css';
import { useEffect, useState } from 'react';
import type { PlatformFile } from '../bridge/documents';
import { formatSize } from '../shared/quantities';
import { t, units } from './i18n';
import type { Platform } from './platform/platform';
import { TabStrip } from './TabStrip';

/** A tab's page until the editor itself takes this place: it shows what the core has handed over. */
export function App({ platform, onShown }: { platform: Platform; onShown(): void }) {
  const { files, failures } = useReceivedFiles(platform);
  const [dirty, setDirty] = useState(false);
  const first = files[0];

  useEffect(onShown, [onShown]);
  useEffect(() => {
    platform.setDirty(dirty, first?.name ?? '', first !== undefined, first?.location);
  }, [platform, dirty, first]);

  return (
    <>
      <TabStrip platform={platform} />
      <main>
        {files.length === 0 && <p>{t('Aucun document ouvert.')}</p>}
        <ul>
          {files.map(file => (
            <li key={file.location ?? file.name}>
              <strong>{file.name}</strong> {units(formatSize(file.bytes.length))}
            </li>
          ))}
        </ul>
        {first && (
          <label>
            <input type="checkbox" checked={dirty} onChange={event => setDirty(event.target.checked)} />
            {t('Modifications non enregistrées')}
          </label>
        )}
        {failures.map(failure => (
          <p key={failure} role="alert">
            {failure}
          </p>
        ))}
      </main>
    </>
  );
}

/** The files waiting for this tab, then those that arrive while it is open. */
function useReceivedFiles(platform: Platform) {
  const [files, setFiles] = useState<PlatformFile[]>([]);
  const [failures, setFailures] = useState<string[]>([]);

  useEffect(
    () =>
      platform.onOpenDocuments(
        documents => setFiles(known => [...known, ...documents.flat()]),
        error => setFailures(known => [...known, error.message]),
      ),
    [platform],
  );

  return { files, failures };
}
