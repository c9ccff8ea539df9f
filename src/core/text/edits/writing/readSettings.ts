import { fillOf, strokeOf } from '../../../content/fill';
import { type ContentOp, isName } from '../../../content/operands';
import { lineWidthOf, type Paint } from '../../../content/paints';
import { hexString } from '../../../content/writeContent';
import { intersect, type Rect } from '../../../geometry/geometry';
import { dictAt, entryAt } from '../../../pdf/objects';
import { followPaints } from '../../followPaints';
import { markProperties } from '../../glyphs/markedContent';
import type { ContentText, FragmentStyle, PageText, TextFragment } from '../../pageText';
import { INITIAL, type Setting } from './setting';

/** What is in force for each of these fragments. */
export function readSettings(text: PageText, runs: Iterable<TextFragment>): (run: TextFragment) => Setting {
  const settings = new Map<string, Map<number, Setting>>();
  for (const { stream, op } of runs) {
    const ofContent = settings.get(stream) ?? new Map<number, Setting>();
    settings.set(stream, ofContent.set(op, INITIAL));
  }

  /** Where the reading of each content stands. */
  const marks = new Map<string, Marks>();
  followPaints(text, (content, index, paint) => {
    const { id, ops, caller } = content;
    const open = marks.get(id) ?? marksInForm(content, caller && marks.get(caller.id));
    marks.set(id, marksAfter(open, ops[index] as ContentOp, content));
    const found = settings.get(id);
    if (!found?.has(index)) return;
    const pen = isDrawn(content.opText.get(index)?.style) && {
      stroke: strokeOf(fillOf(paint.stroke, caller !== undefined).ops),
      lineWidth: lineWidthOf(paint),
    };
    found.set(index, { ...settingOf(paint, open), ...pen });
  });
  return run => settings.get(run.stream)?.get(run.op) ?? INITIAL;
}

/** What the open sequences of marked content say, besides what stands in the place of their letters. */
interface Marks extends Pick<Setting, 'layers' | 'tag'> {
  outer?: Marks;
}

function marksInForm({ stream }: ContentText, { layers, tag }: Marks = INITIAL): Marks {
  const layer = entryAt(stream?.dict, 'OC');
  return { layers: layer ? [...layers, layer] : layers, ...(tag && { tag }) };
}

function marksAfter(open: Marks, { op, args }: ContentOp, { resources, stream }: ContentText): Marks {
  if (op === 'EMC') return open.outer ?? open;
  if (op !== 'BMC' && op !== 'BDC') return open;
  const [name, properties] = args;
  const marks: Marks = { ...open, outer: open };
  if (!isName(name)) return marks;
  const layer = name.v === 'OC' && isName(properties) && entryAt(dictAt(resources, 'Properties'), properties.v);
  if (layer) marks.layers = [...open.layers, layer];
  const said = markProperties(properties, resources);
  const [mcid, language] = [said.number('MCID'), said.bytes('Lang')];
  if (mcid !== undefined)
    marks.tag = { name: name.v, mcid, ...(language && { lang: hexString(language) }), ...(stream && { form: stream }) };
  else if (name.v === 'Artifact') marks.tag = { name: name.v };
  return marks;
}

const NOWHERE: Rect = [0, 0, 0, 0];

const settingOf = (paint: Paint, { layers, tag }: Marks): Setting => ({
  ...INITIAL,
  parameters: paint.blending,
  opacity: { fill: paint.fillOpacity, stroke: paint.strokeOpacity },
  clip: paint.clip ? (intersect(paint.clip, paint.clip) ?? NOWHERE) : null,
  layers,
  ...(tag && { tag }),
});

/** Whether lines show of its letters: outlines, or what a Type 3 font draws. */
const isDrawn = (style: FragmentStyle | undefined) => !!style && (style.font.type3 || [1, 2].includes(style.tr % 4));
