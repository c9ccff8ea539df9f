import { memo } from 'react';
import { FIELD_KIND_LABELS } from '../../../../core/forms/fieldKinds';
import { type FormField, labelOf } from '../../../../core/forms/fields/formField';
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
      <span className="field-name">{labelOf(field)}</span>
      {hasHandle && <span className="field-handle" data-handle="resize" title={t('Redimensionner')} />}
    </div>
  );
});

/** While a form is filled in, a field that was made here is moved by what stands above it. */
export const FieldTab = memo(function FieldTab({ field, isChosen, hasHandle: _, ...box }: FieldBoxProps) {
  return (
    <div data-key={field.id} className={classes('field-outline', isChosen && 'chosen')} style={box}>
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
        {labelOf(field)}
      </span>
    </div>
  );
});
