import type { CSSProperties } from 'react';
import type { RunStyle } from '../../../../core/comments/richText';
import { transformRect } from '../../../../core/document/geometry';
import { t } from '../../../i18n';
import type { AppWindow } from '../../../window/appWindow';
import { useAppWindow } from '../../../window/hooks';
import { Button } from '../../kit/Button';
import type { PageFrame } from '../pageFrame';
import { DictationHint } from './DictationHint';
import { formatTyped, type TypedOnPage, toggleTyped, typedFormat } from './editTyped';
import { ON_ITS_OWN } from './onItsOwn';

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

/** In pixels, with its distance from the text. */
const HEIGHT = 34;
const WIDTH = 250;

/** Above the text, or below where the page has no room for it. */
function placeBeside({ toLayer, width }: PageFrame, { history }: TypedOnPage): CSSProperties {
  const [left, top, right, bottom] = transformRect(toLayer, history.present.comment.rect);
  return {
    top: top < HEIGHT ? bottom + 6 : top - HEIGHT,
    ...(left + WIDTH > width ? { right: Math.max(0, width - right) } : { left: Math.max(0, left) }),
  };
}

const apply = (app: AppWindow, format?: RunStyle) => (format ? toggleTyped(app, format) : formatTyped(app, NO_STYLE));

export function TypingBar({ frame, typed }: { frame: PageFrame; typed: TypedOnPage }) {
  const app = useAppWindow();
  const shown = typedFormat(typed);
  const isOn = (format: RunStyle) => Object.entries(format).every(([key, value]) => Reflect.get(shown, key) === value);
  return (
    <div
      className="typing-bar"
      role="toolbar"
      aria-label={t('Mise en forme')}
      style={placeBeside(frame, typed)}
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
