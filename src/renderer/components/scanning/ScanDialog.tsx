import { useState } from 'react';
import type { ScannerLists } from '../../../bridge/scanning';
import { normalizeScannerSettings } from '../../../core/scanning/scannerSettings';
import { t } from '../../i18n';
import {
  changeScanners,
  isSameScanner,
  loadScanSettings,
  type SavedScanner,
  type ScanOutcome,
  type ScanSettings,
  saveScanSettings,
  scanResultOf,
  useScanners,
} from '../../state/ocr/scanning';
import { Button, IconButton } from '../kit/controls/Button';
import { RadioGroup, Row, Select, Trouble } from '../kit/controls/fields';
import { Dialog } from '../kit/dialogs/Dialog';
import { Section } from '../kit/dialogs/Section';
import { useAttempt } from '../kit/dialogs/useAttempt';
import { MarkFields } from './MarkFields';
import { ScannerAssistant } from './ScannerAssistant';
import { ScannerSettingsFields } from './ScannerSettingsFields';

interface ScanDialogProps {
  hasDoc: boolean;
  /** The scanners that there are; absent where nothing can tell. */
  devices?: () => Promise<ScannerLists>;
  onScan(settings: ScanSettings): void;
  onClose(): void;
}

const OUTCOMES: readonly (readonly [ScanOutcome, label: string, description: string])[] = [
  ['editable', t('Texte modifiable'), t('texte reconnu, puis modifiable dans l’éditeur')],
  ['searchable', t('PDF avec recherches'), t('image gardée, texte reconnu cherchable et copiable')],
  ['mrc', t('PDF MRC avec recherches'), t('texte reconnu, fichier très compact')],
  ['image', t('Image seule'), t('aucune reconnaissance du texte')],
];

/** How the next pages are scanned, and what becomes of them. "Numériser en un clic" goes by the same choices. */
export function ScanDialog({ hasDoc, devices, onScan, onClose }: ScanDialogProps) {
  const [settings, setSettings] = useState(loadScanSettings);
  const scanners = useScanners();
  const [assisted, setAssisted] = useState(false);
  const { trouble, attempt } = useAttempt();
  const change = (changed: Partial<ScanSettings>) => setSettings({ ...settings, ...changed });

  const { scanner, retained = false, source = 'dialog', marks, pageSize } = settings;
  const outcome = scanResultOf(settings);
  const target = hasDoc ? settings.target : 'new';
  const isTwain = scanner?.driver === 'twain';
  const scannerSettings = normalizeScannerSettings(settings.scannerSettings);

  const choose = (scanner: SavedScanner | undefined) =>
    change({ scanner, ...(scanner?.feeder && { source: 'feeder' }) });
  /** Keeps a scanner. One that is kept again takes the last place. */
  function keep(scanner: SavedScanner) {
    changeScanners(kept => [...kept.filter(other => !isSameScanner(other, scanner)), scanner]);
    choose(scanner);
  }
  function forget(scanner: SavedScanner) {
    changeScanners(kept => kept.filter(other => !isSameScanner(other, scanner)));
    choose(undefined);
  }

  function scan() {
    saveScanSettings(settings);
    onScan({ ...settings, target });
  }

  return (
    <>
      <Dialog
        title={t('Numériser')}
        size="medium"
        className="dialog-columns"
        onClose={onClose}
        answer={{ label: t('Numériser…'), give: scan }}
        aside={
          <span className="hint">
            {t('Ces réglages sont mémorisés : Création › « Numériser en un clic » les reprend directement.')}
          </span>
        }
      >
        <p className="hint">
          {retained
            ? t(
                'Le scanner numérise directement avec les réglages retenus ci-dessous ; sur la vitre, Ostrel PDF propose ensuite d’en numériser une autre.',
              )
            : t(
                'La boîte de numérisation de Windows s’ouvre pour chaque page ; Ostrel PDF propose ensuite d’en numériser une autre.',
              )}
        </p>
        <div>
          <Section icon="folder" title={t('Destination')}>
            <RadioGroup
              label={t('Destination')}
              value={target}
              options={[
                { value: 'new' as const, label: t('Nouveau PDF') },
                {
                  value: 'append' as const,
                  label: t('Ajouter au document ouvert (après les pages sélectionnées)'),
                  disabled: !hasDoc,
                },
              ]}
              onChange={target => change({ target })}
            />
          </Section>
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
                  onClick={() => attempt(() => forget(scanner))}
                />
              )}
              {devices && <Button onClick={() => setAssisted(true)}>{t('Assistant de configuration…')}</Button>}
            </Row>
            <Trouble>{trouble}</Trouble>
            {isTwain && (
              <p className="hint">
                {t(
                  'La fenêtre du fabricant s’ouvre : réglez la numérisation (chargeur, recto verso, résolution) et lancez-la ; toutes les pages arrivent ensemble.',
                )}
              </p>
            )}
          </Section>
          <Section icon="image" title={t('Réglages du scanner')} disabled={isTwain}>
            <RadioGroup
              label={t('Réglages du scanner')}
              value={retained}
              options={[
                { value: false, label: t('Dans la boîte de numérisation de Windows, à chaque fois') },
                { value: true, label: t('Retenus ici, sans la boîte de Windows (scanner WIA)') },
              ]}
              onChange={retained => change({ retained, ...(retained && { scannerSettings }) })}
            />
            {retained && (
              <ScannerSettingsFields
                value={scannerSettings}
                onChange={scannerSettings => change({ scannerSettings })}
              />
            )}
          </Section>
        </div>
        <div>
          <Section icon="pages" title={t('Pages')} disabled={isTwain || retained}>
            <RadioGroup
              label={t('Pages')}
              value={source}
              options={[
                { value: 'dialog' as const, label: t('Une à une (boîte de numérisation de Windows)') },
                { value: 'feeder' as const, label: t('Chargeur de documents : tout le paquet en une fois') },
              ]}
              onChange={source => change({ source })}
            />
          </Section>
          <Section icon="convert" title={t('Résultat')}>
            <RadioGroup
              label={t('Résultat')}
              value={outcome}
              options={OUTCOMES.map(([value, label, description]) => ({
                value,
                label: (
                  <>
                    {label} <span className="hint">— {description}</span>
                  </>
                ),
              }))}
              onChange={result => change({ result, ocr: result !== 'image' })}
            />
            {outcome === 'mrc' && target === 'append' && (
              <p className="hint">
                {t('Les pages ajoutées au document ne sont pas compressées : enregistrez-le ensuite en PDF MRC.')}
              </p>
            )}
          </Section>
          <Section icon="marker" title={t('Marquer dès la numérisation')} disabled={outcome === 'image'}>
            <MarkFields marks={marks} onChange={marks => change({ marks })} />
          </Section>
          <Select
            label={t('Taille des pages')}
            value={pageSize}
            options={[
              { value: 'a4' as const, label: t('A4') },
              { value: 'fit' as const, label: t('Celle de la numérisation') },
            ]}
            onChange={pageSize => change({ pageSize })}
          />
        </div>
      </Dialog>
      {assisted && devices && (
        <ScannerAssistant
          devices={devices}
          onSave={scanner => {
            keep(scanner);
            setAssisted(false);
          }}
          onClose={() => setAssisted(false)}
        />
      )}
    </>
  );
}
