/*
 * Shows a dialog that describes one object of a page and lets its position, width, rotation and
 * opacity be typed. The descriptive lines come from facts read from the file in the background, so
 * they fill in after the dialog has opened. The typed figures are kept as local state, derived
 * from the edit at the start and turned back into an edit when the user applies. Nothing reaches
 * the document before that.
 */
import { useEffect, useState } from 'react';
import type { Rect } from '../../../../core/geometry/geometry';
import { type Figures, figuresOf, withFigures } from '../../../../core/pageObjects/figures';
import type { ObjectEdit } from '../../../../core/pageObjects/objectEdit';
import type { PageObject } from '../../../../core/pageObjects/pageObject';
import { t } from '../../../i18n';
import type { DocumentSource } from '../../../pdf/opening/source';
import { FieldGroup, Row } from '../../kit/controls/fields';
import { LengthInput } from '../../kit/controls/LengthInput';
import { NumberField } from '../../kit/controls/NumberField';
import { Dialog } from '../../kit/dialogs/Dialog';
import { describeImage, describeSize, describeTag, type ObjectFacts, readFacts } from './objectFacts';

interface ObjectPropertiesProps {
  source: DocumentSource;
  /** In the source. */
  pageIndex: number;
  /** What is seen of the page. */
  view: Rect;
  object: PageObject;
  /** What has been done to it so far. */
  edit: ObjectEdit;
  onApply(edit: ObjectEdit): void;
  onClose(): void;
}

/**
 * Apart from `figure`, `label` and `unit`, the fields are handed straight to the input, so their
 * names have to be those of its props.
 */
interface FigureField {
  figure: keyof Figures;
  label: string;
  min: number;
  max: number;
  /** Of a length, which has that of the program, there is none. */
  unit?: string;
  step?: number;
}

/** Line by line. */
const FIELDS: readonly FigureField[][] = [
  [
    { figure: 'left', label: t('Gauche'), min: -1000, max: 2000 },
    { figure: 'top', label: t('Haut'), min: -1000, max: 2000 },
  ],
  [{ figure: 'width', label: t('Largeur de l’image, avant rotation (proportions gardées)'), min: 1, max: 3000 }],
  [
    { figure: 'rotation', label: t('Rotation'), unit: '°', min: 0, max: 359, step: 1 },
    { figure: 'opacity', label: t('Opacité'), unit: '%', min: 5, max: 100, step: 5 },
  ],
];

/** What one of the page's own images or drawings is, and where: that can be typed. */
export default function ObjectProperties(props: ObjectPropertiesProps) {
  const { source, pageIndex, view, object, edit, onApply, onClose } = props;
  const [facts, setFacts] = useState<ObjectFacts>({});
  // Computed once, when the dialog mounts. A later change of `edit` doesn't overwrite what is
  // being typed.
  const [figures, setFigures] = useState(() => figuresOf(view, object.bbox, edit));

  useEffect(() => {
    // Reading can outlast the dialog or the object it was started for. Once the effect is cleaned
    // up, this flag makes late answers be dropped instead of being shown for the wrong object.
    let isOver = false;
    // What can't be read is not shown.
    readFacts(source, pageIndex, object, facts => isOver || setFacts(facts)).catch(console.warn);
    return () => {
      isOver = true;
    };
  }, [source, pageIndex, object]);

  // Starts from the present edit, so that `withFigures` has more to go on than the five figures
  // typed here.
  const apply = () => onApply(withFigures(view, object.bbox, edit, figures));
  const tag = describeTag(facts, source.structure !== 'none');
  return (
    <Dialog
      title={t('Propriétés de l’image')}
      size="small"
      onClose={onClose}
      answer={{ label: t('Appliquer'), give: apply }}
    >
      <p>{describeImage(object, edit, facts)}</p>
      <p>{describeSize(object, edit)}</p>
      {tag && <p>{tag}</p>}
      {FIELDS.map(line => (
        <Row key={line[0]?.figure}>
          {line.map(({ figure, label, unit, ...bounds }) => {
            // The value is in the unit of the figure itself: millimetres for a length, degrees or
            // percent for those with a unit.
            const field = {
              ...bounds,
              value: figures[figure],
              onChange: (value: number) => setFigures({ ...figures, [figure]: value }),
            };
            // Having a unit is what tells the two kinds of input apart. A length goes to
            // LengthInput, which shows it in the program's unit, and the others to a plain number
            // with the unit written after it.
            return (
              <FieldGroup key={figure} label={label}>
                {unit ? (
                  <>
                    <NumberField aria-label={`${label} (${unit})`} {...field} />
                    {unit}
                  </>
                ) : (
                  <LengthInput aria-label={label} base="mm" {...field} />
                )}
              </FieldGroup>
            );
          })}
        </Row>
      ))}
    </Dialog>
  );
}
