/*
 * Looks for scanners when it opens, lets the user pick one and name it, and hands it to onSave.
 * The search and the saving both run through one useAttempt, whose trouble is shown at the bottom
 * of the dialog. The state of found drives the display: null while searching or after a failed
 * search, an empty list when there is no scanner, otherwise a list to choose from. Closing after a
 * save is left to the caller.
 */
import { useEffect, useEffectEvent, useState } from 'react';
import type { ScannerLists } from '../../../bridge/scanning';
import { t } from '../../i18n';
import type { SavedScanner } from '../../state/ocr/scanning';
import { Checkbox, Field, RadioGroup, Trouble } from '../kit/controls/fields';
import { Dialog } from '../kit/dialogs/Dialog';
import { useAttempt } from '../kit/dialogs/useAttempt';

interface ScannerAssistantProps {
  devices(): Promise<ScannerLists>;
  /** Fails with a sentence when it can't be kept. */
  onSave(scanner: SavedScanner): void;
  onClose(): void;
}

const DRIVERS = {
  twain: t('TWAIN, fenêtre du fabricant'),
  wia: t('WIA, fenêtre de Windows'),
};

/** Finds the scanners, and keeps one under a name. */
export function ScannerAssistant({ devices, onSave, onClose }: ScannerAssistantProps) {
  // Null means that no list has come yet, which is not the same as an empty list: the first shows
  // the search, the second the advice to check the scanner.
  const [found, setFound] = useState<Pick<SavedScanner, 'driver' | 'source'>[] | null>(null);
  // An index into found; -1 stands for no choice, so chosen is undefined until the user picks one.
  const [choice, setChoice] = useState(-1);
  const [name, setName] = useState('');
  const [feeder, setFeeder] = useState(false);
  const { trouble, attempt } = useAttempt();

  const chosen = found?.[choice];

  // As an effect event it sees the current devices and attempt without being a dependency, so the
  // effect below can run on mount alone and a new render doesn't start another search.
  const find = useEffectEvent(() =>
    attempt(async () => {
      const { wia, twain } = await devices();
      // TWAIN scanners are listed first. A scanner that offers both drivers appears twice, told
      // apart by the driver shown after its name.
      setFound([
        ...twain.map(source => ({ driver: 'twain', source }) as const),
        ...wia.map(source => ({ driver: 'wia', source }) as const),
      ]);
    }),
  );
  useEffect(() => void find(), []);

  const save = () =>
    attempt(() => {
      if (!chosen) return;
      const isWia = chosen.driver === 'wia';
      // A name of blanks falls back to the scanner's own. The feeder box keeps its tick when the
      // user moves from a WIA scanner to a TWAIN one, so the driver is checked again here; feeder
      // is left out unless it is true.
      onSave({ ...chosen, label: name.trim() || chosen.source, ...(isWia && feeder && { feeder }) });
    });

  return (
    <Dialog
      title={t('Assistant de configuration du scanner')}
      onClose={onClose}
      answer={
        found?.length === 0 || (!found && trouble)
          ? undefined
          : {
              label: t('Mémoriser ce scanner'),
              give: save,
              refusal: found && !chosen && t('Choisissez un scanner.'),
              disabled: !chosen,
            }
      }
    >
      <p className="hint">
        {t(
          '1. Branchez et allumez le scanner. 2. Choisissez-le ci-dessous : TWAIN ouvre la fenêtre du fabricant (tous les réglages), WIA celle de Windows. 3. Donnez-lui un nom.',
        )}
      </p>
      {!found && !trouble && <p role="status">{t('Recherche des scanners…')}</p>}
      {found?.length === 0 && (
        <Trouble>
          {t('Aucun scanner trouvé : vérifiez qu’il est branché, allumé et que son pilote est installé.')}
        </Trouble>
      )}
      {!!found?.length && (
        <RadioGroup
          label={t('Scanner')}
          value={choice}
          options={found.map(({ driver, source }, index) => ({
            value: index,
            label: (
              <>
                {source} <span className="hint">({DRIVERS[driver]})</span>
              </>
            ),
          }))}
          onChange={index => {
            setChoice(index);
            // Picking a scanner replaces the name, even one that was typed, so a name never stays
            // with the wrong scanner.
            setName(found[index]?.source ?? '');
          }}
        />
      )}
      {chosen && (
        <Field label={t('Nom du scanner')}>
          <input type="text" value={name} onChange={({ target }) => setName(target.value)} />
        </Field>
      )}
      {chosen?.driver === 'wia' && (
        <Checkbox label={t('Chargeur de documents par défaut')} checked={feeder} onChange={setFeeder} />
      )}
      <Trouble>{trouble}</Trouble>
    </Dialog>
  );
}
