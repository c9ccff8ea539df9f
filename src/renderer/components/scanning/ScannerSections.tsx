/*
 * Draws the choice of scanner and the choice between its usual settings and retained ones. Both
 * sections work on the same choices object, while the list of named scanners comes from
 * useScanners. Choosing, forgetting and changing all go through functions of choices, and a new
 * render shows the result.
 */
import { t } from '../../i18n';
import { isSameScanner, useScanners } from '../../state/ocr/scanning';
import { Button, IconButton } from '../kit/controls/Button';
import { RadioGroup, Row, Select, Trouble } from '../kit/controls/fields';
import { Section } from '../kit/dialogs/Section';
import { useAttempt } from '../kit/dialogs/useAttempt';
import { ScannerSettingsFields } from './ScannerSettingsFields';
import type { ScanChoices } from './useScanChoices';

/**
 * choices tells which scanner is in use; the list to choose from isn't part of it.
 */
interface ScannerSectionProps {
  choices: ScanChoices;
  /** Absent where nothing can tell which scanners there are. */
  onAssist: (() => void) | undefined;
}

/** Which scanner is used, of those that the user has given a name. */
export function ScannerSection({ choices, onAssist }: ScannerSectionProps) {
  // No scanner means the Windows one. findIndex then gives -1, which is the value of the first
  // option, and choosing that option reads scanners[-1], which is undefined, and so calls choose
  // without a scanner. The -1 has to stay the same on both sides.
  const { scanner, choose, forgetScanner } = choices;
  const scanners = useScanners();
  // Forgetting a scanner can fail; the attempt turns that into the trouble shown under the row.
  const { trouble, attempt } = useAttempt();
  return (
    <Section icon="image" title={t('Scanner')}>
      <Row>
        <Select
          aria-label={t('Scanner')}
          value={scanners.findIndex(saved => isSameScanner(saved, scanner))}
          options={[
            { value: -1, label: t('Scanner de Windows (WIA)') },
            ...scanners.map(({ label, driver }, index) => ({
              value: index,
              label: `${label} (${driver.toUpperCase()})`,
            })),
          ]}
          onChange={index => choose(scanners[index])}
        />
        {scanner && (
          <IconButton
            icon="dismiss"
            label={t('Oublier ce scanner')}
            onClick={() => attempt(() => forgetScanner(scanner))}
          />
        )}
        {onAssist && <Button onClick={onAssist}>{t('Assistant de configuration…')}</Button>}
      </Row>
      <Trouble>{trouble}</Trouble>
    </Section>
  );
}

/** Whether the scanner asks each time how it shall work. */
export function ScannerSettingsSection({ choices }: { choices: ScanChoices }) {
  // Switching retained on also writes the settings that are on display, so what the user sees is
  // what gets kept even if no field is touched. Switching it off writes retained alone and leaves
  // scannerSettings as they were. With a TWAIN scanner the section is disabled, as the maker's own
  // window has the settings.
  const { isTwain, retained, source, scannerSettings, change } = choices;
  return (
    <Section icon="image" title={t('Réglages du scanner')} disabled={isTwain}>
      <RadioGroup
        label={t('Réglages du scanner')}
        value={retained}
        options={[
          {
            value: false,
            label:
              source === 'feeder'
                ? t('Réglages habituels du scanner')
                : t('Dans la boîte de numérisation de Windows, à chaque fois'),
          },
          { value: true, label: t('Retenus ici, sans la boîte de Windows (scanner WIA)') },
        ]}
        onChange={retained => change({ retained, ...(retained && { scannerSettings }) })}
      />
      {retained && (
        <ScannerSettingsFields value={scannerSettings} onChange={scannerSettings => change({ scannerSettings })} />
      )}
    </Section>
  );
}
