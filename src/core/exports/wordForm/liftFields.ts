import { readForm } from '../../forms/file/readForm';
import { shownAnswer } from '../../forms/formats/shownAnswer';
import { isTicked } from '../../forms/formValue';
import { type FormWidget, isUnseen } from '../../forms/formWidget';
import { intersect, transformRect } from '../../geometry/geometry';
import { removeAnnotationRefs } from '../../pdf/annotations';
import { refOfId } from '../../pdf/objects';
import type { PDFDocument, PDFPage } from '../../pdf/pdflib';
import type { UprightPage } from '../pages/uprightPage';
import type { FramedField } from './wordFormPage';

const [SMALLEST_TEXT, LARGEST_TEXT] = [6, 12];

/** Takes the fields that can be filled in out of the pages of a document. They are asked for by page, from 0. */
export async function liftFields(doc: PDFDocument) {
  const { widgets } = await readForm(doc);
  const filled = new Map<number, FormWidget[]>();
  for (const [index, ofPage] of widgets) {
    const taken = ofPage.filter(({ kind }) => kind);
    removeAnnotationRefs(
      doc.getPage(index) as PDFPage,
      taken.flatMap(({ id }) => refOfId(id) ?? []),
    );
    filled.set(
      index,
      taken.filter(widget => !isUnseen(widget)),
    );
  }
  const on = (index: number) => filled.get(index) ?? [];
  return {
    /** Where the boxes to tick are, in page space. */
    ticksOn: (index: number) => on(index).flatMap(widget => (isBox(widget) ? [widget.rect] : [])),

    fieldsOn: (index: number, { matrix, view, unit }: UprightPage): FramedField[] =>
      on(index)
        .filter(({ rect }) => intersect(rect, view))
        .map(widget => {
          const rect = transformRect(matrix, widget.rect);
          const fitting = Math.min(Math.max(0.7 * (rect[3] - rect[1]), SMALLEST_TEXT), LARGEST_TEXT);
          const size = (widget.style.size ?? 0) * unit || fitting;
          return { name: widget.name, rect, value: answerOf(widget), size, isMultiline: widget.multiline };
        }),
  };
}

const isBox = ({ kind }: FormWidget) => kind === 'checkbox' || kind === 'radio';

/** As the page shows it. */
function answerOf(widget: FormWidget): string | boolean {
  const { kind, value, exportValue, options, inputFormat } = widget;
  if (isBox(widget)) return isTicked(exportValue, value);
  const chosen = [value].flat().filter(item => typeof item === 'string');
  if (kind === 'text') return chosen.map(text => shownAnswer(text, inputFormat).text).join('');
  return chosen.map(text => options.find(option => option.value === text)?.label ?? text).join(', ');
}
