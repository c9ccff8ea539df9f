import type { KeyboardEvent, PointerEvent } from 'react';
import { transformRect } from '../../../../core/document/geometry';
import { boxOfRect } from '../../../../core/viewer/pageLayout';
import { t } from '../../../i18n';
import { fieldsOn } from '../../../state/forms/fieldEditing';
import { useAppWindow, useSlice } from '../../../window/hooks';
import type { PageFrame } from '../../kit/pageFrame';
import { pickTab } from '../tabOrder/changeTabOrder';
import { labelOf, said } from './FieldBox';

/** Each click on a field gives it the next number of the tab order. */
export function PickingSurface({ page, toLayer }: PageFrame) {
  const app = useAppWindow();
  const fields = useSlice(fieldsOn, fieldsOf => fieldsOf(page));

  const takeKey = (id: string) => (press: KeyboardEvent) => {
    if (press.key !== 'Enter' && press.key !== ' ') return;
    press.preventDefault();
    if (!press.repeat) pickTab(app, page.id, id);
  };
  const takePress = (id: string) => (press: PointerEvent) => {
    if (press.button === 0) pickTab(app, page.id, id);
  };

  return (
    <div className="field-surface editing">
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
          onPointerDown={takePress(field.id)}
          onKeyDown={takeKey(field.id)}
        >
          <span className="field-name">{labelOf(field)}</span>
          <span className="field-number">{at + 1}</span>
        </div>
      ))}
    </div>
  );
}
