import '../../kit/placed/cornerHandle.css';
import { memo } from 'react';
import { FIELD_KIND_LABELS } from '../../../../core/forms/fieldKinds';
import { type FormField, labelOf } from '../../../../core/forms/fields/formField';
import type { Rect } from '../../../../core/geometry/geometry';
import { t } from '../../../i18n';
import { classes } from '../../kit/classes';

interface FieldBoxProps {
  field: FormField;
  isChosen: boolean;
  hasHandle: boolean;
  // In pixels. Apart, so that a box is drawn anew only when its own place changes.
  left: number;
  top: number;
  width: number;
  height: number;
}

/** Smaller in low fields: it would hide the next one. */
const NAME_SIZE = 10;

export const said = ({ kind, name }: FormField) => ({ x: t(FIELD_KIND_LABELS[kind]), name });

/** While fields are edited, each is a box that can be dragged. */
export const FieldBox = memo(function FieldBox({ field, isChosen, hasHandle, ...box }: FieldBoxProps) {
  return (
    // biome-ignore lint/a11y/useSemanticElements: a button of the browser would take the drag
    <div
      data-key={field.id}
      role="button"
      tabIndex={0}
      className={classes('field-box', isChosen && 'chosen')}
      aria-pressed={isChosen}
      aria-label={t('{x} « {name} »', said(field))}
      title={t(
        '{x} « {name} » — glisser pour déplacer, poignée pour redimensionner, double-clic pour modifier, Suppr pour supprimer',
        said(field),
      )}
      style={box}
    >
      <span className="field-name" style={{ fontSize: Math.min(NAME_SIZE, box.height - 1) }}>
        {labelOf(field)}
      </span>
      {hasHandle && <span className="corner-handle" data-handle="resize" title={t('Redimensionner')} />}
    </div>
  );
});

const TAB_HEIGHT = 17;

/** The fields of which the tab would hide another one. In the same order as their boxes, in pixels. */
export function crowdedFields(fields: readonly FormField[], boxes: readonly Rect[]): ReadonlySet<FormField> {
  const isCrowded = (field: FormField, at: number) => {
    const [left = 0, bottom = 0] = boxes[at] ?? [];
    const [right, top] = [left + 8 + 6 * labelOf(field).length, bottom - TAB_HEIGHT];
    return boxes.some(([x1, y1, x2, y2], other) => other !== at && x1 < right && x2 > left && y1 < bottom && y2 > top);
  };
  return new Set(fields.filter(isCrowded));
}

/**
 * While a form is filled in, a field that was made here is moved by what stands above it; beside it where another field
 * is above.
 */
export const FieldTab = memo(function FieldTab({
  field,
  isChosen,
  isCrowded,
  ...box
}: Omit<FieldBoxProps, 'hasHandle'> & { isCrowded: boolean }) {
  return (
    <div
      data-key={field.id}
      className={classes('field-outline', isChosen && 'chosen', isCrowded && 'crowded')}
      style={box}
    >
      {/* biome-ignore lint/a11y/useSemanticElements: a button of the browser would take the drag */}
      <span
        role="button"
        // The key Tab goes through what is filled in.
        tabIndex={-1}
        className="field-tab"
        aria-pressed={isChosen}
        aria-label={t('{x} « {name} »', said(field))}
        title={t(
          '{x} « {name} » — cliquer pour sélectionner, glisser pour déplacer, double-clic pour modifier',
          said(field),
        )}
      >
        {!isCrowded && labelOf(field)}
      </span>
    </div>
  );
});
