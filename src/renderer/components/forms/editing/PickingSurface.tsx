import type { KeyboardEvent, PointerEvent } from 'react';
import { flushSync } from 'react-dom';
import { transformRect } from '../../../../core/geometry/geometry';
import { boxOfRect } from '../../../../core/viewer/pageLayout';
import { t } from '../../../i18n';
import { fieldsOn } from '../../../state/forms/fieldEditing';
import { useAppWindow, useSlice } from '../../../window/hooks';
import { classes } from '../../kit/classes';
import type { PageFrame } from '../../kit/pageLayers/pageFrame';
import { pickedOn, pickTab } from '../tabOrder/changeTabOrder';
import { said } from './FieldBox';

/** Each click on a field gives it the next number of the tab order. */
export function PickingSurface({ page, toLayer }: PageFrame) {
  const app = useAppWindow();
  const fields = useSlice(fieldsOn, fieldsOf => fieldsOf(page));
  const picked = new Set(useSlice(pickedOn, pickedOn => pickedOn(page.id)));

  /** The field keeps the focus, though it gets another place among the others. */
  function pick(id: string, press: KeyboardEvent<HTMLElement> | PointerEvent<HTMLElement>) {
    const { currentTarget } = press;
    press.preventDefault();
    flushSync(() => pickTab(app, page.id, id));
    currentTarget.focus({ preventScroll: true });
  }

  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: the page below would take the clicks, and be selected
    // biome-ignore lint/a11y/useKeyWithClickEvents: it does nothing but keep them
    <div className="field-surface editing" onClick={click => click.stopPropagation()}>
      {fields.map((field, at) => (
        // biome-ignore lint/a11y/useSemanticElements: it looks as while it is edited
        <div
          key={field.id}
          role="button"
          tabIndex={0}
          className="field-box picking"
          aria-label={t('{x} « {name} », n° {n} dans l’ordre de tabulation', { ...said(field), n: at + 1 })}
          title={t(
            '{x} « {name} » — cliquer pour lui donner le numéro suivant dans l’ordre de tabulation',
            said(field),
          )}
          style={boxOfRect(transformRect(toLayer, field.rect))}
          onPointerDown={press => press.button === 0 && pick(field.id, press)}
          onKeyDown={press => (press.key === 'Enter' || press.key === ' ') && !press.repeat && pick(field.id, press)}
        >
          <span className={classes('field-number', picked.has(field.id) && 'picked')}>{at + 1}</span>
        </div>
      ))}
    </div>
  );
}
