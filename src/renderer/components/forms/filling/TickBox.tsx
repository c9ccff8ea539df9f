import { useEffect, useEffectEvent, useRef } from 'react';
import { type FormValue, isEmptyAnswer } from '../../../../core/forms/formValue';
import { nameShown } from '../../../../core/forms/formWidget';
import { t } from '../../../i18n';
import { onAnswerPictures } from '../../../pdf/answers/answerPictures';
import { documentState } from '../../../state/document/document';
import { answerQuietly } from '../../../state/forms/answerQuietly';
import { useAppWindow } from '../../../window/hooks';
import { pictureUrl } from '../pictures/pictureUrl';
import type { ControlParts } from './Control';
import { currentValue } from './takeAnswer';
import { useShown } from './useShown';

/** Until the page shows its new tick, it does so by itself, with the same picture. */
export function TickBox(parts: ControlParts) {
  const { frame, widget, printedName, value, isPictured, pictureOf, onAnswer, attributes } = parts;
  const app = useAppWindow();
  const field = useRef<HTMLInputElement>(null);
  const { name, type, kind, exportValue } = widget;
  const { left, top, rotate } = attributes.style;
  // Boxes of one name that differ are one question: each answers with its own value.
  const isAlone = kind === 'checkbox';
  const isTicked = (answer: FormValue) => (isAlone ? answer === true : answer === exportValue);

  const show = () => {
    if (!field.current) return;
    const answer = currentValue(app.get(documentState).extras.formValues, name, widget.value);
    const isSeenBelow = isPictured && isTicked(answer) === isTicked(value);
    field.current.checked = isTicked(answer);
    field.current.classList.toggle('pictured', isSeenBelow);
    const picture = !isSeenBelow && isTicked(answer) ? look(answer) : null;
    field.current.classList.toggle('drawn', !!picture);
    field.current.style.setProperty('--look', picture);
  };
  useShown(name, show);
  const showDrawn = useEffectEvent(() => field.current?.matches(':checked:not(.pictured)') && show());
  useEffect(() => onAnswerPictures(showDrawn), []);

  function look(answer: FormValue) {
    const picture = rotate ? undefined : pictureOf(widget, answer);
    const url = picture && pictureUrl(picture.canvas, 1);
    if (!url) return null;
    const { box, scale } = picture;
    // Between two pixels it would be blurred.
    const pixels = scale / frame.scale;
    const [x, y] = [box.left - Number(left) * pixels, box.top - Number(top) * pixels].map(
      distance => Math.round(distance) / pixels,
    );
    return `url(${url}) ${x}px ${y}px / ${box.width / pixels}px ${box.height / pixels}px no-repeat`;
  }

  function choose(isOn: boolean) {
    const answer = () => onAnswer(name, isAlone ? isOn : isOn ? exportValue : '');
    // What the page shows as ticked has to go at once.
    if (isEmptyAnswer(value) && !rotate) answerQuietly(app, name, answer);
    else answer();
  }

  return (
    <input
      {...attributes}
      ref={field}
      aria-label={
        isAlone
          ? attributes['aria-label']
          : t('{name} : {value}', { name: nameShown(widget), value: printedName || exportValue })
      }
      aria-description={isAlone ? printedName : undefined}
      type={type}
      name={type === 'radio' ? `${frame.page.id} ${name}` : undefined}
      onChange={({ currentTarget: { checked } }) => choose(checked)}
    />
  );
}
