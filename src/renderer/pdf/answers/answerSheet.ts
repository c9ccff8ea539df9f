// Answers are drawn from a small PDF that holds nothing but their fields, written as a save will write them.
import { drawnRecord } from '../../../core/forms/fields/drawnRecord';
import { type FormValue, type FormValues, isSameAnswer, isTicked } from '../../../core/forms/formValue';
import { type FormWidget, isNew } from '../../../core/forms/formWidget';
import type { Off } from '../../../shared/signal';
import { t } from '../../i18n';
import { binaries } from '../../state/comments/comments';
import type { ChangedWidget } from '../../state/forms/changedWidgets';
import { createPauses } from '../drawing/inTurn';
import type { PageView } from '../editing/pageView';
import { startPdf } from '../opening/engine';
import { type DocumentSource, editableDoc } from '../opening/source';
import { nextTask } from '../workers/nextTask';
import { startWorker } from '../workers/startWorker';
import { whileNeeded } from '../workers/whileNeeded';
import { fontRoom } from './fontRoom';

let writer: ReturnType<typeof startWriter> | undefined;

function startWriter() {
  const gone = () => {
    if (writer === started) writer = undefined;
  };
  const brokenOff = () => t('La lecture de la page s’est interrompue.');
  const { call, end } = startWorker('answers', { gone, brokenOff });
  const started = { call, during: whileNeeded(end) };
  return started;
}

const isOn = ({ widget, answer }: ChangedWidget, name: string) => widget.name === name && widget.exportValue === answer;

/** The name of its field on the sheet: new ones have one of their own there. */
export const nameOnSheet = (widget: FormWidget): string =>
  isNew(widget) ? widget.id : (widget.record?.read?.name ?? widget.name);

function answerOnSheet({ widget, answer }: ChangedWidget, changed: readonly ChangedWidget[]): FormValue | undefined {
  const { record, type, kind, name, exportValue, value } = widget;
  if (isNew(widget)) {
    if (type === 'checkbox') return isTicked(exportValue, answer);
    return kind === 'radio' && answer !== exportValue ? '' : answer;
  }
  // The box that is on may be a field of its own elsewhere: these are then off.
  if (kind === 'radio' && !changed.some(other => isOn(other, name)))
    return isSameAnswer(answer, value) ? undefined : '';
  return isSameAnswer(answer, value) && !record ? undefined : answer;
}

/** A small PDF with some widgets of a page, none twice. Whoever asks for it ends it. `placeOf` gives a widget's id there. */
export async function answerSheet(
  source: DocumentSource,
  pageIndex: number,
  changed: readonly ChangedWidget[],
): Promise<{ view: PageView; placeOf(id: string): string; end: Off }> {
  const ids = changed.flatMap(({ widget }) => (isNew(widget) ? [] : widget.id));
  const values = changed.flatMap(one => {
    const answer = one.widget.kind && answerOnSheet(one, changed);
    return answer === undefined ? [] : [[nameOnSheet(one.widget), answer] as const];
  });
  const records = changed.flatMap(({ widget }) => drawnRecord(widget)?.record ?? []);
  const icons = binaries.bytesOf(records.flatMap(({ icon }) => icon ?? []));
  writer ??= startWriter();
  const { call, during } = writer;
  const { file, places } = await during(async () => {
    const [{ fieldsAlone }, doc] = await Promise.all([
      import('../../../core/forms/answers/fieldsAlone'),
      editableDoc(source),
    ]);
    const alone = await fieldsAlone(doc, pageIndex, ids, createPauses(nextTask));
    return call('answersAlone', alone, ids, Object.fromEntries(values) as FormValues, { records, icons });
  });
  const { pdf, destroy } = await startPdf(file, undefined, { shared: true, ownerDocument: fontRoom() });
  return {
    view: { pdf, pageIndex: 0, contentConfig: source.contentConfig },
    placeOf: id => places.get(id) ?? id,
    end: () => endLater(destroy),
  };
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
