/*
 * Lists the redacted words that can still be read, in the open document or in a copy made from it.
 * Choosing an entry leads to its place through goToTrace, and the footer starts the sanitize
 * command. The traces come from outside, so the list follows them while the window is open.
 */
import './TracesWindow.css';
import type { Trace } from '../../../core/redaction/traces/trace';
import { t } from '../../i18n';
import { closeTraces, type ToldCopy } from '../../state/redaction/redactionTraces';
import { useAppWindow } from '../../window/hooks';
import { Button, IconButton } from '../kit/controls/Button';
import { useFloatingWindow } from '../kit/dialogs/useFloatingWindow';
import { TraceList } from '../kit/lists/TraceList';
import { canGoTo, goToTrace, isHere } from './goToTrace';

interface TracesWindowProps {
  traces: readonly Trace[];
  /**
   * Null when the traces are in the open document. With a copy, the text names it, and an entry
   * can be followed only if isHere also finds its place in the open document.
   */
  copy: ToldCopy | null;
}

/** The window stays open while the user goes from one place to the next. */
export default function TracesWindow({ traces, copy }: TracesWindowProps) {
  const app = useAppWindow();
  // Closing goes through the shared state, as nothing here holds whether the window is open.
  const close = () => closeTraces(app);
  const { frame, grip } = useFloatingWindow(close, true);
  const title = t('Mots caviardés encore lisibles');
  return (
    <div {...frame} className="floating-window traces-window" role="dialog" aria-label={title}>
      <div {...grip} className="floating-title">
        <strong className="spacer">{title}</strong>
        <IconButton icon="dismiss" label={t('Fermer')} onClick={close} />
      </div>
      <div className="place-list traces">
        <p className="hint">
          {copy
            ? t('Ces mots se lisent encore dans « {name} ». Corrigez le document ouvert, puis recommencez.', {
                name: copy.name,
              })
            : t(
                'Le caviardage les a retirés de leurs zones, mais pas d’ici. Cliquez sur un endroit pour y aller ; la liste est revue à chaque enregistrement.',
              )}
        </p>
        <TraceList
          traces={traces}
          goTo={trace =>
            canGoTo(trace) && (!copy || isHere(app, trace, copy)) ? () => goToTrace(app, trace) : undefined
          }
        />
      </div>
      <div className="traces-footer">
        <Button onClick={() => app.command('sanitize')}>{t('Nettoyer le document…')}</Button>
      </div>
    </div>
  );
}
