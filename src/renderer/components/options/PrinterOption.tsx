import { type ReactNode, useCallback, useEffect, useState } from 'react';
import type { PrinterAction, PrinterState } from '../../../bridge/virtualPrinter';
import { t } from '../../i18n';
import { describeLoadError } from '../../pdf/opening/describeLoadError';
import type { Platform } from '../../platform/platform';
import { Button } from '../kit/controls/Button';
import { Checkbox, Row } from '../kit/controls/fields';
import { Section } from '../kit/dialogs/Section';

export type VirtualPrinter = NonNullable<Platform['printer']>;

function stateText(state: PrinterState | null | undefined) {
  if (state === undefined) return t('Vérification…');
  if (state === null) return t('État inconnu (Windows ne répond pas).');
  if (!state.installed) return t('Non installée.');
  return state.healthy
    ? t('Installée : choisissez « Ostrel PDF » dans la fenêtre d’impression de n’importe quel logiciel.')
    : t('Installée, mais à remettre en état.');
}

const PrinterSection = ({ children }: { children: ReactNode }) => (
  <Section icon="print" title={t('Imprimante Ostrel PDF')}>
    {children}
  </Section>
);

/** On systems that have no such printer. */
export const PrinterElsewhere = () => (
  <PrinterSection>
    <p>{t('L’imprimante n’existe que sous Windows.')}</p>
  </PrinterSection>
);

export function PrinterOption({ printer }: { printer: VirtualPrinter }) {
  const [state, setState] = useState<PrinterState | null>();
  const [resident, setResident] = useState(false);
  const [busy, setBusy] = useState(false);
  const [message, setMessage] = useState('');
  const showFailure = (error: unknown) => setMessage(describeLoadError(error));

  const refresh = useCallback(
    () =>
      Promise.all([
        printer.state().then(setState, () => setState(null)),
        printer.resident().then(setResident, () => setResident(false)),
      ]),
    [printer],
  );
  useEffect(() => void refresh(), [refresh]);

  async function change(action: PrinterAction) {
    setBusy(true);
    setMessage(t('En attente de l’autorisation de Windows…'));
    await printer.change(action).then(answer => setMessage(answer.message), showFailure);
    await refresh();
    setBusy(false);
  }

  const installed = state?.installed;
  return (
    <PrinterSection>
      <p>
        {stateText(state)} {state?.obstacle !== message && state?.obstacle}
      </p>
      <Row>
        <Button disabled={busy || state === undefined} onClick={() => change('install')}>
          {installed ? t('Réparer l’imprimante') : t('Installer l’imprimante')}
        </Button>
        {installed && (
          <>
            <Button onClick={() => printer.openProfiles().catch(showFailure)}>{t('Profils d’impression…')}</Button>
            <Button disabled={busy} onClick={() => change('uninstall')}>
              {t('Retirer l’imprimante')}
            </Button>
          </>
        )}
      </Row>
      {installed && (
        <Checkbox
          label={
            <>
              {t('Garder Ostrel PDF prêt en arrière-plan')}{' '}
              <span className="hint">
                {t(
                  '— démarre avec Windows, sans fenêtre (icône près de l’horloge) ; sans cela, les impressions ne sont reçues que si Ostrel PDF est ouvert.',
                )}
              </span>
            </>
          }
          checked={resident}
          onChange={on => {
            setResident(on);
            printer.setResident(on).catch(showFailure);
          }}
        />
      )}
      <p role="status">{message}</p>
      <p className="hint">
        {t('Droits administrateur demandés par Windows. L’imprimante sert à tous les utilisateurs de l’ordinateur.')}
      </p>
    </PrinterSection>
  );
}
