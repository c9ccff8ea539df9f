import { useState } from 'react';
import { normalizeScannerSettings } from '../../../core/scanning/scannerSettings';
import {
  changeScanners,
  isSameScanner,
  loadScanSettings,
  type SavedScanner,
  type ScanSettings,
  saveScanSettings,
  scanResultOf,
} from '../../state/ocr/scanning';

/** What the dialog for scans has been told. It begins with the choices of the last time. */
export function useScanChoices(hasDoc: boolean) {
  const [settings, setSettings] = useState(loadScanSettings);
  const { scanner, retained = false, source = 'dialog', marks, pageSize } = settings;
  const target = hasDoc ? settings.target : 'new';
  const change = (changed: Partial<ScanSettings>) => setSettings({ ...settings, ...changed });
  const choose = (scanner: SavedScanner | undefined) =>
    change({ scanner, ...(scanner?.feeder && { source: 'feeder' }) });

  return {
    scanner,
    retained,
    source,
    marks,
    pageSize,
    target,
    outcome: scanResultOf(settings),
    isTwain: scanner?.driver === 'twain',
    scannerSettings: normalizeScannerSettings(settings.scannerSettings),
    change,
    choose,
    /** One that is kept again takes the last place. */
    keepScanner(scanner: SavedScanner) {
      changeScanners(kept => [...kept.filter(other => !isSameScanner(other, scanner)), scanner]);
      choose(scanner);
    },
    forgetScanner(scanner: SavedScanner) {
      changeScanners(kept => kept.filter(other => !isSameScanner(other, scanner)));
      choose(undefined);
    },
    /** For the next time. Gives what counts for this one. */
    save(): ScanSettings {
      saveScanSettings(settings);
      return { ...settings, target };
    },
  };
}

export type ScanChoices = ReturnType<typeof useScanChoices>;
