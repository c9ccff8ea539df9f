import { UNITS } from '../../../../core/geometry/lengths';
import { TAB_INTERVAL } from '../../../../core/text/edits/lines/tabStops';
import type { EditStyle } from '../../../../core/text/edits/textEdit';
import type { AppWindow } from '../../../window/appWindow';
import { printedLines } from '../../textEditing/textRows';
import { restyled } from '../../textEditing/typeParagraph';
import { type Align, aligned, alignRoom } from './alignParagraph';
import { alignOf, type PresentParagraph, presentParagraph } from './presentParagraph';
import { rewriteParagraph } from './setParagraph';

export const CM = UNITS.cm.points;
export const LEAST_TAB = 0.2 * CM;

/** What the dialog shows, in points. */
export interface ParagraphValues
  extends Required<
    Pick<EditStyle, 'indent' | 'rightIndent' | 'firstIndent' | 'spaceBefore' | 'spaceAfter' | 'tabInterval'>
  > {
  align: Align;
  lineHeight: number | undefined;
}

export function paragraphValues(present: PresentParagraph): ParagraphValues {
  const {
    indent = 0,
    rightIndent = 0,
    firstIndent,
    spaceBefore = 0,
    spaceAfter = 0,
    ...style
  } = present.edit.style ?? {};
  return {
    align: alignOf(present),
    indent,
    rightIndent,
    firstIndent: firstIndent ?? printedLines(present.block)[0]?.left ?? 0,
    spaceBefore,
    spaceAfter,
    tabInterval: style.tabInterval ?? TAB_INTERVAL,
    lineHeight: style.lineHeight,
  };
}

/** As one step, of what differs. An indent of the first line stays even as 0: it may be printed with one. */
export function applyParagraph(app: AppWindow, changed: Partial<ParagraphValues>, initial: ParagraphValues) {
  const different = Object.entries(changed).filter(([key, value]) => value !== Reflect.get(initial, key));
  const { align, ...lengths } = Object.fromEntries(different) as Partial<ParagraphValues>;
  const { pageId, block } = app.get(presentParagraph) ?? {};
  if (!different.length || !pageId || !block) return;
  const rounded = Object.entries(lengths).map(([key, value]) => {
    const length = key === 'lineHeight' ? value : Math.round((value ?? 0) * 10) / 10;
    const isUsual = key === 'tabInterval' ? length === TAB_INTERVAL : !length && key !== 'firstIndent';
    return [key, isUsual ? undefined : length];
  });
  const room = align && alignRoom(app, pageId, block);
  rewriteParagraph(app, (edit, block) => {
    const set = restyled(block, edit, Object.fromEntries(rounded));
    return align ? aligned(set, block, align, room ?? null) : set;
  });
}
