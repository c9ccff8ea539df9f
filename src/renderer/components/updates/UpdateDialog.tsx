/*
 * Draws the dialog for whichever step the shared `updater` state is in. The component keeps no
 * step of its own: its buttons call `updater`, and the changed state brings the next render. Only
 * the lateness of a restart is timed here.
 */
import { type ReactNode, useEffect, useState } from 'react';
import { t } from '../../i18n';
import type { Platform } from '../../platform/platform';
import { updater, useUpdater } from '../../state/updates';
import { Button } from '../kit/controls/Button';
import { Trouble } from '../kit/controls/fields';
import { Dialog, type DialogProps } from '../kit/dialogs/Dialog';
import { MarkdownNotes } from './MarkdownNotes';

/** In ms. By then the windows have closed, unless one has stayed open. */
const CLOSING = 4000;

/** Shows each step of the update that `updater` offers and installs. */
export default function UpdateDialog({ platform }: { platform: Platform }) {
  const state = useUpdater();
  // Called before the switch, since hooks must run in the same order on every render; its timer
  // runs during the `restarting` step alone.
  const isLate = useLate(state.step === 'restarting', CLOSING);
  const frame = (children: ReactNode, props?: Partial<DialogProps>) => (
    <Dialog title={t('Mise à jour d’Ostrel PDF')} onClose={updater.close} {...props}>
      {children}
    </Dialog>
  );

  switch (state.step) {
    case 'closed':
      return null;

    case 'available': {
      const { latest, current, notes } = state.check;
      const install = () => updater.install(platform, state.check);
      return frame(
        <>
          <p>
            {t('La version')} <strong>{latest}</strong> {t('est disponible. Vous utilisez la version')} {current}.
          </p>
          {notes && <MarkdownNotes className="update-notes" text={notes} platform={platform} />}
          <p className="hint">{t('Ostrel PDF télécharge la mise à jour, se ferme, puis se rouvre tout seul.')}</p>
        </>,
        {
          closeLabel: t('Plus tard'),
          answer: { label: t('Mettre à jour maintenant'), give: install, autoFocus: true },
        },
      );
    }

    case 'downloading': {
      const { check, received, total } = state;
      // A total of 0 or NaN is falsy and gives 0 without a division; 13,107,200 of 52,428,800
      // bytes gives 25. The cap keeps the bar at 100 if more arrives than was announced.
      const percent = total ? Math.min(100, Math.round((received / total) * 100)) : 0;
      // With a NaN total `megabytes2` is of no use, but the hint below then shows just what was
      // received.
      const sizes = { percent, megabytes: megabytes(received), megabytes2: megabytes(total) };
      return frame(
        <>
          <p role="status">
            {t('Téléchargement de la version')} <strong>{check.latest}</strong>…
          </p>
          <progress className="update-progress" aria-label={t('Téléchargement')} max={100} value={percent} />
          <p className="hint">{total ? t('{percent} % — {megabytes} sur {megabytes2}', sizes) : sizes.megabytes}</p>
        </>,
        { footer: <Button onClick={() => updater.cancel(platform)}>{t('Annuler')}</Button> },
      );
    }

    // At first there is only a way to close. Once it is late, a hint and a retry appear; the retry
    // calls `restart`, not `install`.
    case 'restarting':
      return frame(
        <>
          <p role="status">
            {t('Installation de la version')} <strong>{state.version}</strong>
            {t(' : Ostrel PDF se ferme et se rouvre tout seul dans quelques secondes.')}
          </p>
          {isLate && (
            <p className="hint">
              {t(
                'Le logiciel est resté ouvert : la mise à jour s’installera quand vous le fermerez. Pour l’installer tout de suite, enregistrez votre document puis cliquez sur « Réessayer ».',
              )}
            </p>
          )}
        </>,
        {
          closeLabel: t('Fermer'),
          ...(isLate && { answer: { label: t('Réessayer'), give: () => updater.restart(platform), autoFocus: true } }),
        },
      );

    // The retry goes through `install` with the same check, so it begins with the download again,
    // even if it was the restart that failed.
    case 'error':
      return frame(<Trouble>{state.message}</Trouble>, {
        closeLabel: t('Fermer'),
        answer: { label: t('Réessayer'), give: () => updater.install(platform, state.check), autoFocus: true },
      });
  }
}

/**
 * Rounded to whole units: 13,107,200 bytes are 12.5 of them and show as 13, while less than half a
 * unit shows as 0.
 */
export const megabytes = (bytes: number) => `${Math.round(bytes / 1_048_576)} ${t('Mo')}`;

/** Whether it has gone on for so long, in ms. */
function useLate(goesOn: boolean, after: number) {
  const [isLate, setLate] = useState(false);
  // The cleanup runs when `goesOn` turns false, when `after` changes and on unmount. It also
  // resets the flag, so that a later restart does not begin as late.
  useEffect(() => {
    if (!goesOn) return;
    const timer = setTimeout(setLate, after, true);
    return () => {
      clearTimeout(timer);
      setLate(false);
    };
  }, [goesOn, after]);
  return isLate;
}
