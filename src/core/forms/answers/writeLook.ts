import { boxPath, operator } from '../../content/writeContent';
import { setEntries, setEntry } from '../../pdf/objects';
import type { PDFDict } from '../../pdf/pdflib';
import type { FontsFor } from '../../systemFonts/fontsFor';
import { answerPen } from './answerPen';
import { fieldFrame } from './fieldFrame';
import { placeText, type TextLook } from './placeText';

/** Gives a widget the picture of a text. `form` is that of its document. */
export function writeLook(
  widget: PDFDict,
  form: PDFDict | undefined,
  text: string,
  look: TextLook,
  fontsFor: FontsFor,
) {
  const { context } = widget;
  const Resources = context.obj({});
  const frame = fieldFrame(widget);
  const pen = answerPen(widget, form, Resources, fontsFor);
  const content = [...frame.drawn, '/Tx BMC'];
  if (text) {
    const { size, lines } = placeText(text, look, frame, pen);
    content.push('q', boxPath(frame.inside), 'W n', 'BT', pen.color);
    let [x, y] = [0, 0];
    for (const line of lines) {
      content.push(operator('Td', line.x - x, line.y - y), ...pen.show(line.text, size));
      [x, y] = [line.x, line.y];
    }
    content.push('ET', 'Q');
  }
  content.push('EMC');
  const stream = context.stream(content.join('\n'));
  const BBox = [0, 0, frame.width, frame.height];
  setEntries(stream.dict, { Type: 'XObject', Subtype: 'Form', BBox, Matrix: frame.matrix, Resources });
  setEntry(widget, 'AP', { N: context.register(stream) });
}
