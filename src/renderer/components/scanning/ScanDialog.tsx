/*
 * Lets the user choose how pages are scanned and what becomes of them, then hands the settings to
 * its caller. useScanChoices holds the choices; the sections get that one object, read from it and
 * write through its change, so they agree without talking to each other. The scanner assistant is
 * drawn beside the dialog, not in its place, and what it finds goes back into the same choices.
 * Nothing is scanned here: the answer button saves the choices and passes the result to onScan.
 */
import { useState } from 'react';
import type { ScannerLists } from '../../../bridge/scanning';
import { t } from '../../i18n';
import type { ScanSettings } from '../../state/ocr/scanning';
import { RadioGroup, Select } from '../kit/controls/fields';
import { Dialog } from '../kit/dialogs/Dialog';
import { Section } from '../kit/dialogs/Section';
import { MarkFields } from './MarkFields';
import { OutcomeSection, TargetSection } from './ScannedSections';
import { ScannerAssistant } from './ScannerAssistant';
import { ScannerSection, ScannerSettingsSection } from './ScannerSections';
import { useScanChoices } from './useScanChoices';

interface ScanDialogProps {
  /**
   * Whether pages can be added to the open document; without it the "append" target is disabled.
   */
  hasDoc: boolean;
  /** The scanners that there are; absent where nothing can tell. */
  devices?: () => Promise<ScannerLists>;
  /**
   * Gets what choices.save() returns, so the settings are saved before the scan begins.
   */
  onScan(settings: ScanSettings): void;
  onClose(): void;
}

/**
 * The keys feeder and dialog are the values of source, so source can serve as the key. TWAIN comes
 * before retained settings, and these before source: a TWAIN scanner with retained settings shows
 * the twain text. wayOf in acquire.ts decides in the same order, and the two have to stay in step,
 * or the hint would announce another way than the one taken.
 */
const WHAT_HAPPENS = {
  twain: t(
    'La fenêtre du fabricant s’ouvre : réglez la numérisation (chargeur, recto verso, résolution) et lancez-la ; toutes les pages arrivent ensemble.',
  ),
  retained: t(
    'Le scanner numérise directement avec les réglages retenus ci-dessous ; sur la vitre, Ostrel PDF propose ensuite d’en numériser une autre.',
  ),
  feeder: t(
    'Le scanner prend tout le paquet sans rien demander, avec ses réglages habituels. Pour en choisir d’autres, retenez-les ci-dessous.',
  ),
  dialog: t(
    'La boîte de numérisation de Windows s’ouvre pour chaque page ; Ostrel PDF propose ensuite d’en numériser une autre.',
  ),
};

/** How the next pages are scanned, and what becomes of them. "Numériser en un clic" goes by the same choices. */
export function ScanDialog({ hasDoc, devices, onScan, onClose }: ScanDialogProps) {
  const choices = useScanChoices(hasDoc);
  // isTwain and retained also disable the choice between single pages and feeder, which neither of
  // those ways consults. An outcome of "image" disables the marks, as there is no recognised text
  // to search.
  const { retained, isTwain, source, outcome, marks, pageSize, change } = choices;
  // Whether the assistant is open. It is drawn only where devices exists too, and the button that
  // opens it depends on the same condition.
  const [assisted, setAssisted] = useState(false);

  return (
    <>
      <Dialog
        title={t('Numériser')}
        size="medium"
        className="dialog-columns"
        onClose={onClose}
        answer={{ label: t('Numériser…'), give: () => onScan(choices.save()) }}
        aside={
          <span className="hint">
            {t('Ces réglages sont mémorisés : Création › « Numériser en un clic » les reprend directement.')}
          </span>
        }
      >
        <p className="hint">{WHAT_HAPPENS[isTwain ? 'twain' : retained ? 'retained' : source]}</p>
        <div>
          <TargetSection choices={choices} hasDoc={hasDoc} />
          <ScannerSection choices={choices} onAssist={devices && (() => setAssisted(true))} />
          <ScannerSettingsSection choices={choices} />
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
          <OutcomeSection choices={choices} />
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
            // When this throws, the next line isn't reached: the assistant stays open, with what
            // was typed, and can show why.
            choices.keepScanner(scanner);
            setAssisted(false);
          }}
          onClose={() => setAssisted(false)}
        />
      )}
    </>
  );
}
