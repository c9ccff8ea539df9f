import { operator } from '../../content/writeContent';
import { dictAt, numberAt, setEntry, textAt } from '../../pdf/objects';
import type { PDFDict } from '../../pdf/pdflib';
import { alignOf } from '../file/readField';
import { shownAnswer } from '../formats/shownAnswer';
import type { FieldFacts } from '../formWidget';
import type { PenFor } from './answerPen';
import { drawList } from './drawList';
import { drawText } from './drawText';
import { fieldFrame } from './fieldFrame';
import { writeLook } from './writeLook';

const RED = operator('rg', 1, 0, 0);

/** Gives a widget the picture of the answer in `facts`. Boxes show theirs by their state instead. */
export function showAnswer(widget: PDFDict, facts: FieldFacts, form: PDFDict | undefined, penFor: PenFor) {
  const frame = fieldFrame(widget, { cells: facts.comb ? facts.maxLen : 0 });
  const pen = penFor(widget);
  const align = facts.type === 'button' ? 'center' : alignOf(widget, numberAt(form, 'Q') ?? 0);
  const look = { ...facts, align } as const;

  function content(): string[] {
    if (facts.type === 'choice' && !facts.combo) {
      const { content, top } = drawList(facts, numberAt(widget, 'TI') ?? 0, frame, pen);
      setEntry(widget, 'TI', top || undefined);
      return content;
    }
    const { text, red } = textShown(widget, facts);
    return text ? drawText(text, look, frame, red ? { ...pen, color: RED } : pen) : [];
  }
  setEntry(widget, 'AP', { N: writeLook(widget, frame, content(), pen.resources) });
}

/** What a widget shows that is no list of rows. */
export function textShown(widget: PDFDict, { type, value, options, inputFormat }: FieldFacts) {
  const text =
    type === 'button'
      ? (textAt(dictAt(widget, 'MK'), 'CA') ?? '')
      : (options.find(option => option.value === value)?.label ?? String(value));
  return shownAnswer(text, inputFormat);
}
