import './filling.css';
import { cloneElement, type ReactNode, useEffect, useLayoutEffect, useMemo, useRef, useState } from 'react';
import type { FormWidget } from '../../../../core/forms/formWidget';
import { highlightMatches } from '../../../../core/forms/highlightKinds';
import { changeQuietly } from '../../../state/forms/afterTyping';
import { formFilling, refusedAnswers } from '../../../state/forms/formFilling';
import { useFormUi } from '../../../state/forms/formUi';
import { setStatus } from '../../../state/frame/status';
import { drawnField, makesSomething, toolSettings } from '../../../state/tools';
import { useAppWindow, useSlice } from '../../../window/hooks';
import { classes } from '../../kit/classes';
import { focusedElement } from '../../kit/keys/focus';
import { type PageFrame, useSteadyFrame } from '../../kit/pageLayers/pageFrame';
import { useReadingColors } from '../../kit/pageLayers/readingColors';
import { useNearFields } from '../pictures/nearFields';
import { usePicturedAnswers } from '../pictures/picturedAnswers';
import { Control } from './Control';
import { besidePlaced } from './controlStyle';
import { FieldMarks } from './FieldMarks';
import { takeFieldKey } from './fieldKeys';
import { Refusal } from './Refusal';
import { currentValue } from './takeAnswer';
import { usePrintedNames } from './usePrintedNames';

/** From the end of a page, in fields: here the window hears of its answers, so that the next page has less to do. */
const NEAR_END = 4;

interface ControlsProps {
  frame: PageFrame;
  widgets: readonly FormWidget[];
  /** The buttons of the page, through which Tab leads as well. */
  children: ReactNode;
}

/**
 * By the ids of the fields, so that one goes on typing when others come before it; by their ranks once a protected save has
 * opened the file again, in which their ids are others.
 */
function useKeys(widgets: readonly FormWidget[], sourceId: string): readonly string[] {
  const [last, setLast] = useState({ widgets, sourceId, keys: widgets.map(({ id }) => id) });
  if (last.widgets === widgets) return last.keys;
  const ranks = new Map(last.widgets.map(({ id }, at) => [id, at]));
  const keyOf = ({ id }: FormWidget, at: number) =>
    last.keys[last.sourceId === sourceId ? (ranks.get(id) ?? -1) : at] ?? `${sourceId} ${id}`;
  const keys = widgets.map(keyOf);
  setLast({ widgets, sourceId, keys });
  return keys;
}

/** The boxes in which the fields of a page are filled in, over its picture. */
export function Controls({ frame: present, widgets, children }: ControlsProps) {
  const app = useAppWindow();
  const frame = useSteadyFrame(present);
  const keys = useKeys(widgets, present.page.sourceId);
  const { values, locked, calculated, isHidden, highlight, setValue } = useFormUi();
  const { id } = frame.page;
  const { objects } = present.page;
  const typed = useSlice(formFilling, ({ typed }) => (typed?.pageId === id ? typed : null));
  const refused = useSlice(refusedAnswers);
  const { isPictured, pictureOf } = usePicturedAnswers(present);
  const { shown } = useReadingColors();
  // What is to be placed over a field would become its answer: that is wanted of a text alone. One that draws fields leaves
  // the others to be filled in.
  const isPassive = useSlice(
    toolSettings,
    settings => makesSomething(settings) && settings.tool !== 'addText' && !drawnField(settings.tool),
  );
  const layer = useRef<HTMLDivElement>(null);

  const sought = useSlice(formFilling, ({ sought }) => (sought?.pageId === id ? sought.at : null));
  useLayoutEffect(() => {
    if (sought === null) return;
    const field = layer.current?.querySelector<HTMLElement>(`[data-at="${sought}"]`);
    // Of several views, the one that is being filled in, or else the first.
    const view = focusedElement()?.closest('.viewer') ?? document.querySelector('.viewer');
    if (field && field.closest('.viewer') !== view) return;
    field?.focus();
    app.set(formFilling, { sought: null });
  }, [app, sought]);
  useEffect(
    () => () => {
      if (app.get(formFilling).focused?.pageId === id) app.set(formFilling, { focused: null });
    },
    [app, id],
  );

  const refusals = useMemo(() => refused.filter(({ pageId }) => pageId === id), [refused, id]);
  const near = useNearFields(frame, widgets, layer);
  const focused = useSlice(formFilling, ({ focused }) => (near && focused?.pageId === id ? focused.at : null));
  const printed = usePrintedNames(frame, widgets);
  const kept = useMemo(
    () => near && new Set([...near, ...refusals.map(({ at }) => at), sought ?? -1, focused ?? -1]),
    [near, refusals, sought, focused],
  );
  const controls = useMemo(
    () =>
      widgets.map((widget, at) => {
        if (!widget.kind || (kept && !kept.has(at)) || isHidden(widget)) return null;
        const refusal = refusals.find(refused => refused.at === at);
        return (
          <Control
            key={keys[at]}
            frame={frame}
            widget={widget}
            printedName={printed.get(widget.id) || undefined}
            ink={widget.style.color && shown(widget.style.color)}
            reach={besidePlaced(frame, widget, objects)}
            at={at}
            value={currentValue(values, widget.name, widget.value)}
            typed={refusal?.text}
            refusal={refusal?.message}
            isCalculated={calculated.has(widget.name)}
            locked={locked}
            isPictured={!widget.password && isPictured(widget)}
            pictureOf={pictureOf}
            isHighlighted={!kept && !!highlight && highlightMatches(widget, highlight)}
            onAnswer={setValue}
          />
        );
      }),
    [
      widgets,
      keys,
      frame,
      objects,
      kept,
      refusals,
      printed,
      values,
      calculated,
      locked,
      isHidden,
      isPictured,
      pictureOf,
      highlight,
      shown,
      setValue,
    ],
  );
  function enter(at: number) {
    const { focused, refused } = app.get(formFilling);
    const change = () => app.set(formFilling, { focused: { pageId: id, at } });
    // On the same page, only what is wrong with an answer comes and goes with the focus.
    if (focused?.pageId === id && !refused.length) changeQuietly(app, change);
    else change();
    if (widgets.length - at === NEAR_END) setTimeout(() => app.catchUp());
  }
  // A letter concerns one of them alone.
  const typing = typed && controls[typed.at];
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: it hears the keys of its fields
    <div
      ref={layer}
      className={classes('field-controls', isPassive && 'passive')}
      style={{ '--paper': shown([1, 1, 1]), '--ink': shown([0, 0, 0]) } as object}
      onKeyDown={press => takeFieldKey(app, frame.page.id, widgets, press)}
      onFocus={({ target }) => enter(Number(target.getAttribute('data-at')))}
      onBlur={({ target, relatedTarget }) => {
        // The next field tells of itself.
        const isLeft = document.activeElement !== target && !relatedTarget?.closest('.field-controls');
        if (isLeft) app.set(formFilling, { focused: null });
      }}
      onPointerDown={() => locked && setStatus(app, locked)}
      onClick={click => click.stopPropagation()}
    >
      {kept && <FieldMarks toLayer={frame.toLayer} widgets={widgets} />}
      {typing ? controls.with(typed.at, cloneElement(typing, { typed: typed.text })) : controls}
      {children}
      {refusals.map(refusal => (
        <Refusal key={refusal.at} frame={frame} widgets={widgets} {...refusal} />
      ))}
    </div>
  );
}
