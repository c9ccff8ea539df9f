/*
 * Searches the bytes of a file that is about to leave for redacted words, and opens one dialog for
 * what was found, for a search that gave no report, and for the caller's own question. A yes is
 * remembered for that byte array. The search results also go into the shared redactionTraces
 * state, so that the places can be shown after the dialog has closed.
 */
import { useState } from 'react';
import type { Trace } from '../../../../core/redaction/traces/trace';
import { t } from '../../../i18n';
import { pageDialogs } from '../../../state/pages/pageDialogs';
import { type LeavingFile, tracesIn, uncheckedText } from '../../../state/redaction/lookForTraces';
import { isSought, redactionTraces, takeOverTraces } from '../../../state/redaction/redactionTraces';
import type { ActionWindow } from '../../../window/appWindow';
import { Button } from '../../kit/controls/Button';
import { Dialog } from '../../kit/dialogs/Dialog';
import { showPrompt } from '../../kit/dialogs/prompts';
import { TraceList } from '../../kit/lists/TraceList';

/** What the user has agreed to send. */
const agreed = new WeakSet<Uint8Array>();

/**
 * Both 'stay' and 'correct' keep the file from leaving; 'correct' also leaves the traces in the
 * state.
 */
type Answer = 'send' | 'stay' | 'correct';

/**
 * Looks through what is about to be sent, and asks when it still tells redacted words. `also` is asked in any case, and in
 * the same question. Answers whether it may go; who wants to correct the document finds the places in a window then.
 */
export async function agreesToTraces(app: ActionWindow, file: LeavingFile, also = '') {
  // The key is the array itself, not its content: a copy that is built anew is searched and asked
  // about again.
  if (agreed.has(file.bytes)) return true;
  const isAgreed = await agrees(app, file, also);
  if (isAgreed) agreed.add(file.bytes);
  return isAgreed;
}

async function agrees(app: ActionWindow, file: LeavingFile, also: string) {
  if (!isSought(app, file.removedTexts) && !also) return true;
  app.track(() => t('Recherche des mots caviardés…'))(0, 1);
  // No report is not the same as no traces: the list is empty in both cases, but without a report
  // the dialog opens with uncheckedText as its warning.
  const report = await tracesIn(app, file, app.signal);
  const traces = report?.traces ?? [];
  if (report && !traces.length) app.set(redactionTraces, { areLeft: false });
  if (report && !traces.length && !also) return true;
  // What this returns is put back below, unless the user goes on to correct the places.
  const shown = traces.length ? await takeOverTraces(app) : null;
  const answer = await showPrompt<Answer>(done => (
    <TracesPrompt
      name={file.name}
      traces={traces}
      trouble={report ? '' : uncheckedText(file.name)}
      also={also}
      done={done}
    />
  ));
  if (answer === 'correct') {
    app.set(redactionTraces, { traces, copy: { name: file.name, isWhole: !!file.isWhole } });
    // It would lie over them.
    app.set(pageDialogs, { open: null });
  } else if (shown) app.set(redactionTraces, shown);
  return answer === 'send';
}

interface TracesPromptProps {
  traces: readonly Trace[];
  name: string;
  trouble: string;
  also: string;
  done(answer: Answer): void;
}

function TracesPrompt({ name, traces, trouble, also, done }: TracesPromptProps) {
  const [isListed, setListed] = useState(false);
  // True when the dialog is open for `also` alone. Focus and Enter then go to sending; with a
  // warning they go to cancelling.
  const isClean = !traces.length && !trouble;
  const footer = (
    <>
      <Button autoFocus={!isClean} onClick={() => done(isListed ? 'correct' : 'stay')}>
        {t('Annuler')}
      </Button>
      {traces.length > 0 && !isListed && <Button onClick={() => setListed(true)}>{t('Voir les endroits')}</Button>}
      <Button autoFocus={isClean} kind="primary" onClick={() => done('send')}>
        {isClean ? t('Continuer') : t('Continuer quand même')}
      </Button>
    </>
  );
  return (
    <Dialog
      title={isClean ? t('Caviardage') : t('Mots caviardés encore lisibles')}
      size="small"
      footer={footer}
      onClose={() => done('stay')}
      onEnter={() => done(isClean ? 'send' : 'stay')}
    >
      {!isClean && (
        <p role="alert">
          {trouble ||
            t('« {name} » contient encore des mots caviardés : ses destinataires pourront les lire.', { name })}
        </p>
      )}
      {isListed && (
        <div className="place-list">
          <TraceList traces={traces} />
        </div>
      )}
      {also && <p>{also}</p>}
    </Dialog>
  );
}
