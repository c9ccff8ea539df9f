/*
 * Edits the settings of the paragraph that is present when the dialog opens. The values at opening
 * and the fields touched since are held apart, and the fields show the two merged. Nothing reaches
 * the document until the answer button is used, which passes on both sets. Closing in another way
 * drops the changes.
 */
import { useState } from 'react';
import { t, ts } from '../../../i18n';
import { useAppWindow } from '../../../window/hooks';
import { Field, Row, Select } from '../../kit/controls/fields';
import { LengthInput } from '../../kit/controls/LengthInput';
import { Dialog } from '../../kit/dialogs/Dialog';
import { Section } from '../../kit/dialogs/Section';
import type { EditorDialogProps } from '../dialogs';
import { ALIGNS, lineHeights } from './choices';
import { PointsField } from './PointsField';
import { applyParagraph, CM, LEAST_TAB, type ParagraphValues, paragraphValues } from './paragraphValues';
import { presentParagraph } from './presentParagraph';
import { MOST_INDENT } from './setParagraph';

export function ParagraphDialog({ onClose }: EditorDialogProps) {
  const app = useAppWindow();
  // Read once, at the first render, so the dialog keeps to its starting values even if the present
  // paragraph changes meanwhile. The line height found here also stays among the choices after
  // another one is picked.
  const [initial] = useState(() => {
    const present = app.get(presentParagraph);
    return present && paragraphValues(present);
  });
  // Holds only fields the user has touched, so that applying can tell them from untouched ones.
  const [changed, setChanged] = useState<Partial<ParagraphValues>>({});
  // Without a present paragraph there is nothing to show. This return has to come after the hooks,
  // which React needs in the same order at each render.
  if (!initial) return null;
  const values = { ...initial, ...changed };
  const change = (more: Partial<ParagraphValues>) => setChanged({ ...changed, ...more });
  // The limits are in points, as is the value. Only the first line goes below zero, down to -5 *
  // CM, for a hanging indent.
  const length = (key: 'indent' | 'rightIndent' | 'firstIndent' | 'tabInterval', min: number, max = 10 * CM) => (
    <LengthInput base="pt" min={min} max={max} value={values[key]} onChange={length => change({ [key]: length })} />
  );
  // Passes the changes alone, with the starting values beside them, not the merged set.
  const give = () => {
    onClose();
    applyParagraph(app, changed, initial);
  };

  return (
    <Dialog title={t('Paragraphe')} onClose={onClose} answer={{ label: t('Appliquer'), give }}>
      <Field label={t('Alignement')}>
        <Select value={values.align} options={ALIGNS} onChange={align => change({ align })} />
      </Field>
      <Section icon="layout" title={t('Retrait')}>
        <Row>
          <Field label={ts('À gauche', 'Retrait à gauche')}>{length('indent', 0, MOST_INDENT)}</Field>
          <Field label={ts('À droite', 'Retrait à droite')}>{length('rightIndent', 0)}</Field>
        </Row>
        <Field label={t('Première ligne (négatif : retrait négatif)')}>{length('firstIndent', -5 * CM)}</Field>
      </Section>
      <Section icon="text" title={t('Espacement')}>
        <Row>
          <PointsField
            label={t('Avant')}
            value={values.spaceBefore}
            onChange={spaceBefore => change({ spaceBefore })}
          />
          <PointsField label={t('Après')} value={values.spaceAfter} onChange={spaceAfter => change({ spaceAfter })} />
        </Row>
        <Field label={t('Interligne')}>
          <Select
            value={values.lineHeight}
            options={lineHeights(initial.lineHeight)}
            onChange={lineHeight => change({ lineHeight })}
          />
        </Field>
      </Section>
      <Section icon="number" title={t('Tabulations')}>
        <Field label={t('Un taquet tous les')}>{length('tabInterval', LEAST_TAB)}</Field>
      </Section>
      <p className="hint">
        {t(
          'Touche Tab dans le texte : le texte suivant part du taquet suivant. Espace après : les paragraphes situés dessous descendent d’autant.',
        )}
      </p>
    </Dialog>
  );
}
