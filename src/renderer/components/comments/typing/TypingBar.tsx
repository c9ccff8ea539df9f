import { type CSSProperties, useLayoutEffect, useRef, useState } from 'react';
import type { RunStyle } from '../../../../core/comments/text/richText';
import { clamp } from '../../../../shared/clamp';
import { t } from '../../../i18n';
import type { AppWindow } from '../../../window/appWindow';
import { useAppWindow } from '../../../window/hooks';
import { Button } from '../../kit/controls/Button';
import { ON_ITS_OWN } from '../../kit/typedBox/onItsOwn';
import { DictationHint } from './DictationHint';
import { formatTyped, type TypedOnPage, toggleTyped, typedFormat } from './editTyped';

const NO_STYLE = { bold: undefined, italic: undefined, underline: undefined, strike: undefined, script: undefined };

const BUTTONS: readonly { format?: RunStyle; face: string; title: string; look?: CSSProperties }[] = [
  { format: { bold: true }, face: 'G', title: t('Gras (Ctrl+B)'), look: { fontWeight: 'bold' } },
  { format: { italic: true }, face: 'I', title: t('Italique (Ctrl+I)'), look: { fontStyle: 'italic' } },
  { format: { underline: true }, face: 'S', title: t('Souligné (Ctrl+U)'), look: { textDecoration: 'underline' } },
  { format: { strike: true }, face: 'ab', title: t('Barré'), look: { textDecoration: 'line-through' } },
  { format: { script: 'sup' }, face: 'x²', title: t('Exposant') },
  { format: { script: 'sub' }, face: 'x₂', title: t('Indice') },
  { face: '⌫', title: t('Effacer la mise en forme de la sélection') },
];

const GAP_PX = 6;
const SCROLLBAR_PX = 16;

/** Above the text, or below where there is no room for it; within what is seen of the page. */
function placeBeside(bar: HTMLElement): { left: number; top: number } {
  const [layer, text, view] = [bar.parentElement, bar.previousElementSibling, bar.closest('.viewer')].map(
    element => element?.getBoundingClientRect() ?? new DOMRect(),
  ) as [DOMRect, DOMRect, DOMRect];
  const { width, height } = bar.getBoundingClientRect();
  const above = text.top - height - GAP_PX;
  return {
    left: clamp(text.left, view.left, Math.max(view.left, view.right - width - SCROLLBAR_PX)) - layer.left,
    top: (above < view.top ? text.bottom + GAP_PX : above) - layer.top,
  };
}

const apply = (app: AppWindow, format?: RunStyle) => (format ? toggleTyped(app, format) : formatTyped(app, NO_STYLE));

export function TypingBar({ typed }: { typed: TypedOnPage }) {
  const app = useAppWindow();
  const bar = useRef<HTMLDivElement>(null);
  const [place, setPlace] = useState({ left: 0, top: 0 });
  useLayoutEffect(() => {
    const next = bar.current ? placeBeside(bar.current) : place;
    if (next.left !== place.left || next.top !== place.top) setPlace(next);
  });
  const shown = typedFormat(typed);
  const isOn = (format: RunStyle) => Object.entries(format).every(([key, value]) => Reflect.get(shown, key) === value);
  return (
    <div
      ref={bar}
      className="typing-bar"
      role="toolbar"
      aria-label={t('Mise en forme')}
      style={place}
      {...ON_ITS_OWN}
      // The selection stays in the text.
      onMouseDown={event => event.preventDefault()}
    >
      {BUTTONS.map(({ format, face, title, look }) => (
        <Button
          key={face}
          kind="plain"
          tabIndex={-1}
          title={title}
          aria-label={title}
          aria-pressed={format && isOn(format)}
          style={look}
          onClick={() => apply(app, format)}
        >
          {face}
        </Button>
      ))}
      <DictationHint short />
    </div>
  );
}
