// Answers are drawn from a small PDF that holds nothing but their fields, written as a save will write them.
import { type FormValue, type FormValues, isSameAnswer } from '../../../core/forms/formValue';
import type { Off } from '../../../shared/signal';
import { t } from '../../i18n';
import type { ChangedWidget } from '../../state/forms/changedWidgets';
import { createPauses } from '../drawing/inTurn';
import type { PageView } from '../editing/pageView';
import { startPdf } from '../opening/engine';
import { type DocumentSource, editableDoc } from '../opening/source';
import { nextTask } from '../workers/nextTask';
import { workerWithHelp } from '../workers/workerWithHelp';
import type { AnswerWriter } from './answerWriter';
import { fontRoom } from './fontRoom';

type Writer = ReturnType<typeof workerWithHelp<AnswerWriter>>;
let writer: Writer | undefined;

function startWriter(): Writer {
  const worker = new Worker(new URL('./writerWorker.ts', import.meta.url), { type: 'module' });
  const gone = () => {
    if (writer === started) writer = undefined;
  };
  const started = workerWithHelp<AnswerWriter>(worker, gone, () => t('La lecture de la page s’est interrompue.'));
  return started;
}

const isOn = ({ widget, answer }: ChangedWidget, name: string) => widget.name === name && widget.exportValue === answer;

/** Of some widgets of a page, none twice. Whoever asks for it ends it. */
export async function answerSheet(
  source: DocumentSource,
  pageIndex: number,
  changed: readonly ChangedWidget[],
): Promise<{ view: PageView; end: Off }> {
  const ids = changed.map(({ widget }) => widget.id);
  const values: [string, FormValue][] = changed.flatMap(({ widget, answer }) => {
    // The box that is on may be a field of its own elsewhere: these are then off.
    const isElsewhere = widget.kind === 'radio' && !changed.some(other => isOn(other, widget.name));
    return isSameAnswer(answer, widget.value) ? [] : [[widget.name, isElsewhere ? '' : answer]];
  });
  writer ??= startWriter();
  const { call, during } = writer;
  const file = await during(async () => {
    const [{ fieldsAlone }, doc] = await Promise.all([
      import('../../../core/forms/answers/fieldsAlone'),
      editableDoc(source),
    ]);
    const alone = await fieldsAlone(doc, pageIndex, ids, createPauses(nextTask));
    return call('answersAlone', alone, ids, Object.fromEntries(values) as FormValues);
  });
  const { pdf, destroy } = await startPdf(file, undefined, { shared: true, ownerDocument: fontRoom() });
  return { view: { pdf, pageIndex: 0, contentConfig: source.contentConfig }, end: () => endLater(destroy) };
}

const PATIENCE_MS = 180_000;
let last: { destroy(): unknown; ending: ReturnType<typeof setTimeout> } | undefined;

/** One stays open for a while: the engine's worker ends with its last document, and takes long to start. */
function endLater(destroy: () => unknown) {
  clearTimeout(last?.ending);
  void last?.destroy();
  const own = { destroy, ending: setTimeout(() => last === own && endLast(), PATIENCE_MS) };
  last = own;
}

function endLast() {
  void last?.destroy();
  last = undefined;
}
