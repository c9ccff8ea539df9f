import './App.css';
import { useEffect, useState } from 'react';
import type { Desktop } from '../bridge/contract';
import type { PlatformFile } from '../bridge/documents';
import { formatSize } from '../shared/quantities';
import { t, units } from './i18n';
import { TabStrip } from './TabStrip';

/** A tab's page until the editor itself takes this place: it shows what the core has handed over. */
export function App({ desktop, onShown }: { desktop: Desktop; onShown(): void }) {
  const { files, failures } = useReceivedFiles(desktop);
  const [dirty, setDirty] = useState(false);
  const first = files[0];

  useEffect(onShown, [onShown]);
  useEffect(() => {
    desktop.setDirty(dirty, first?.name ?? '', first !== undefined, first?.location);
  }, [desktop, dirty, first]);

  return (
    <>
      <TabStrip desktop={desktop} />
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
function useReceivedFiles(desktop: Desktop) {
  const [files, setFiles] = useState<PlatformFile[]>([]);
  const [failures, setFailures] = useState<string[]>([]);

  useEffect(() => {
    const receive = (more: PlatformFile[]) => setFiles(known => [...known, ...more]);
    const report = (error: Error) => setFailures(known => [...known, error.message]);
    // One by one: a file that can't be read takes no other with it.
    const read = (path: string) =>
      desktop
        .readFiles([path])
        .then(found => receive(found.map(file => ({ name: file.name, bytes: file.bytes, location: file.path }))));

    const off = desktop.onOpenPaths(paths => {
      for (const path of paths) read(path).catch(report);
    });
    desktop
      .initialDocuments()
      .then(documents => receive(documents.flat()))
      .catch(report);
    return off;
  }, [desktop]);

  return { files, failures };
}
