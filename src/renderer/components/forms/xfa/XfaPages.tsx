import './XfaPages.css';
import { type KeyboardEvent, type MouseEvent, useEffect, useEffectEvent, useRef } from 'react';
import { MARKS } from '../../../../core/forms/xfa/layout';
import { localAnswer, storedAnswer, type TypedKind } from '../../../../core/forms/xfa/typedAnswer';
import { locale } from '../../../i18n';
import type { XfaForm } from '../../../pdf/opening/xfaForm';
import { tabStops } from '../../kit/keys/focus';
import { useMeasure } from '../../kit/useMeasure';
import { enter, layPages } from './layPages';

/** Larger letters than these make nobody faster. */
const LARGEST_SCALE = 1.5;

type Control = HTMLInputElement | HTMLSelectElement | HTMLTextAreaElement;

const isTicked = (control: Control): control is HTMLInputElement =>
  control instanceof HTMLInputElement && ['checkbox', 'radio'].includes(control.type);

/** The pages of a form, one under the other, as wide as there is room. */
export function XfaPages({ form, onTyped }: { form: XfaForm; onTyped(): void }) {
  const box = useRef<HTMLDivElement>(null);
  const noteAnswer = useEffectEvent(takeAnswer);

  useEffect(() => {
    const { current } = box;
    if (!current) return;
    const ending = new AbortController();
    const { signal } = ending;
    void layPages(current, form, signal);
    // React knows nothing of these controls.
    for (const event of ['input', 'change']) current.addEventListener(event, event => noteAnswer(event), { signal });
    return () => ending.abort();
  }, [form]);

  useMeasure(
    () => [box.current],
    () => {
      const room = box.current?.clientWidth ?? 0;
      const widest = Math.max(1, ...form.pages.map(({ width }) => width));
      box.current?.style.setProperty('--total-scale-factor', String(Math.min(LARGEST_SCALE, room / widest)));
    },
  );

  /** The engine has heard the event before. */
  function takeAnswer({ type, target }: Event) {
    const control = target as Control;
    const id = control.getAttribute(MARKS.answer);
    // The engine stores a tick with the second event, and all else with the first.
    if (!id || (isTicked(control) && type === 'input')) return;
    const { annotationStorage: answers } = form.pdf;
    const kind = (control.getAttribute(MARKS.kind) ?? 'text') as TypedKind;
    if (kind !== 'text') {
      const value = storedAnswer(kind, control.value);
      answers.setValue(id, { value });
      if (type === 'change') control.value = localAnswer(kind, value, locale);
    }
    const { value } = answers.getRawValue(id) as { value: string };
    // Several copies of a page may ask for the same.
    for (const other of box.current?.querySelectorAll<Control>(`[${MARKS.answer}="${CSS.escape(id)}"]`) ?? []) {
      if (other === control) continue;
      if (isTicked(other)) other.checked = other.getAttribute('xfaOn') === value;
      else other.value = control.value;
    }
    onTyped();
  }

  /** The author's order may be another than that of the page. */
  function followOrder(press: KeyboardEvent<HTMLDivElement>) {
    const within = press.currentTarget;
    const dialog = within.closest<HTMLElement>('[role="dialog"]');
    if (press.key !== 'Tab' || press.ctrlKey || press.altKey || !dialog) return;
    const rank = (control: HTMLElement) => Number(control.getAttribute(MARKS.order));
    const stops = tabStops(within).toSorted((a, b) => rank(a) - rank(b));
    const others = tabStops(dialog).filter(stop => !within.contains(stop));
    const at = stops.indexOf(press.target as HTMLElement);
    const next = press.shiftKey ? (stops[at - 1] ?? others.at(-1)) : (stops[at + 1] ?? others[0]);
    if (!next) return;
    press.preventDefault();
    enter(next);
  }

  /** No link of the form leads anywhere. */
  function stayHere(click: MouseEvent) {
    if (click.target instanceof Element && click.target.closest('a')) click.preventDefault();
  }

  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: it watches the controls that it holds
    <div
      ref={box}
      className="xfa-pages"
      tabIndex={-1}
      onKeyDown={followOrder}
      onClick={stayHere}
      onAuxClick={stayHere}
    />
  );
}
