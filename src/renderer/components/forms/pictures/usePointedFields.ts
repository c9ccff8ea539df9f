import { use, useEffect, useEffectEvent } from 'react';
import type { FormValue } from '../../../../core/forms/formValue';
import type { FormWidget } from '../../../../core/forms/formWidget';
import { applyMatrix, isInRect } from '../../../../core/geometry/geometry';
import { drawAnswers, type Showing } from '../../../pdf/answers/answerPictures';
import type { DocumentSource } from '../../../pdf/opening/source';
import type { ChangedWidget } from '../../../state/forms/changedWidgets';
import { type PageFrame, pixelIn } from '../../kit/pageLayers/pageFrame';
import { PictureHolder } from '../../kit/pages/PageCanvas';

/** Files for which the workers have been started: the first answer takes several times as long as all others. */
const tried = new WeakSet<DocumentSource>();

/** A tick is to be seen at once: it is drawn when its box is pointed at or gets the focus. */
export function usePointedFields(
  frame: PageFrame | undefined,
  widgets: readonly FormWidget[],
  changed: readonly ChangedWidget[],
  showing: Showing,
  scale: number,
) {
  const holder = use(PictureHolder);
  const preparePointed = useEffectEvent((place: PointerEvent) => {
    const pixel = frame && pixelIn(frame, holder.current, place);
    const point = pixel && applyMatrix(frame.toPage, pixel);
    prepare(point && widgets.find(({ rect }) => isInRect(point, rect)));
  });
  // Where a field lies isn't asked: with each Tab, the browser would have to lay out the page once more.
  const prepareFocused = useEffectEvent(({ target }: FocusEvent) =>
    prepare(widgets[Number((target as HTMLElement).dataset.at)]),
  );
  function prepare(widget: FormWidget | undefined) {
    const isBox = widget?.type === 'checkbox' || widget?.type === 'radio';
    if (!widget || (!isBox && tried.has(showing.source))) return;
    tried.add(showing.source);
    const present = changed.find(one => one.widget === widget)?.answer ?? widget.value;
    const answer = isBox ? clicked(widget, present) : '1';
    const field = widgets.filter(({ name }) => name === widget.name);
    const wanted = field.map(widget => ({ widget, answer, isSeen: true, isLeftOut: false }));
    void drawAnswers(showing, wanted, scale, new AbortController().signal);
  }

  useEffect(() => {
    const page = holder.current?.parentElement;
    if (!page) return;
    const listening = new AbortController();
    const { signal } = listening;
    page.addEventListener('pointermove', preparePointed, { signal, passive: true });
    page.addEventListener('focusin', prepareFocused, { signal });
    return () => listening.abort();
  }, [holder]);
}

function clicked({ kind, exportValue }: FormWidget, present: FormValue): FormValue {
  if (kind === 'checkbox') return present !== true;
  return present === exportValue ? '' : exportValue;
}
