import { boxPath, hexString, operator } from '../../content/writeContent';
import { dictAt, entryAt, objectAt, setEntry, streamAt, textAt } from '../../pdf/objects';
import { rectOf } from '../../pdf/pageBoxes';
import type { PDFContext, PDFDict, PDFRef } from '../../pdf/pdflib';
import { latin1Bytes } from '../../pdf/strings';
import { drawItself } from '../../pdfFonts/drawnSigns';
import { readFont } from '../../pdfFonts/readFont';
import type { Box } from '../file/boxes';
import { type FormValue, isTicked } from '../formValue';
import { answerStyle, writtenStyle } from './answerStyle';
import { fieldFrame } from './fieldFrame';
import { textOfLook } from './textOfLook';
import { writeLook } from './writeLook';

interface SignFont {
  font: PDFRef;
  width: number;
}

/** The font of each sign, once in each document, and how wide it is. */
const signFonts = new WeakMap<PDFContext, Map<number, SignFont>>();
function signFont(context: PDFContext, sign: Uint8Array): SignFont {
  const fonts = signFonts.get(context) ?? new Map<number, SignFont>();
  signFonts.set(context, fonts);
  const [code = 0] = sign;
  let known = fonts.get(code);
  if (!known) {
    const dict = context.obj({ Type: 'Font', Subtype: 'Type1', BaseFont: 'ZapfDingbats' }) as PDFDict;
    const width = (readFont(dict).decode(sign)[0]?.width ?? 0) / 1000;
    // Accessible documents may not rely on fonts of the reader.
    drawItself(dict, sign);
    known = { font: context.register(dict), width };
    fonts.set(code, known);
  }
  return known;
}

const [TICK, DISC] = ['4', 'l'];
/** Of these signs, as parts of the text size: from the baseline to their middle, and from side to side. */
const [MIDDLE, HEIGHT] = [0.3385, 0.9634];

/** Ticks the boxes of a field that stand for this answer, and no other. */
export function showStates(boxes: readonly Box[], value: FormValue, form: PDFDict | undefined, isRadio: boolean) {
  for (const box of boxes) {
    drawStates(box, form, isRadio);
    setEntry(box.widget, 'AS', isTicked(box.answer, value) ? box.state : 'Off');
  }
}

/** Boxes bring the pictures of their states. Draws those that are missing. */
export function drawStates({ widget, state }: Box, form: PDFDict | undefined, isRadio: boolean) {
  const looks = dictAt(dictAt(widget, 'AP'), 'N');
  // Some writers leave such a picture without a box, or without the font of its sign.
  const isThere = (key: string) => {
    const look = streamAt(looks, key);
    return !!look && rectOf(objectAt(look.dict, 'BBox')) !== null && textOfLook(widget, look) !== undefined;
  };
  if (isThere(state)) return;
  const { context } = widget;
  const sign = latin1Bytes((textAt(dictAt(widget, 'MK'), 'CA') || (isRadio ? DISC : TICK)).charAt(0));
  const frame = fieldFrame(widget, { isRound: isRadio && sign[0] === DISC.charCodeAt(0) });
  const style = answerStyle(writtenStyle(widget, form));
  const { font: Signs, width: signWidth } = signFont(context, sign);
  const { inside, room, width, height } = frame;
  const size = style.size || Math.max(Math.min(room[2] - room[0], room[3] - room[1]) / HEIGHT, 1);
  const advance = signWidth * size;
  const place = operator('Td', (width - advance) / 2, height / 2 - MIDDLE * size);
  const font = `/Signs ${operator('Tf', size)}`;
  const content = [boxPath(inside), 'W n', 'BT', style.color, font, place, `${hexString(sign)} Tj`, 'ET'];
  const N = {
    Off: isThere('Off') ? entryAt(looks, 'Off') : writeLook(widget, frame, []),
    [state]: writeLook(widget, frame, content, { Font: { Signs } }),
  };
  setEntry(widget, 'AP', { N });
}
