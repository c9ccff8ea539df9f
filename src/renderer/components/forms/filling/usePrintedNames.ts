import { useEffect, useState } from 'react';
import { labelFor } from '../../../../core/forms/detection/labels';
import { labelWords } from '../../../../core/forms/detection/textPlaces';
import type { FormWidget } from '../../../../core/forms/formWidget';
import { printedChoices } from '../../../../core/forms/printedChoices';
import { multiplyMatrices, transformRect } from '../../../../core/geometry/geometry';
import { readingMatrix } from '../../../../core/geometry/viewGeometry';
import { isInText } from '../../../../core/text/ocrWord';
import { groupBy } from '../../../../shared/groupBy';
import { giveWay } from '../../../pdf/drawing/inTurn';
import { textViewFor } from '../../../pdf/editing/pageView';
import { enginePage } from '../../../pdf/opening/engine';
import { readFragments } from '../../../pdf/reading/pageText';
import type { PageFrame } from '../../kit/pageLayers/pageFrame';
import { whenFound } from '../../kit/whenFound';
import { isCrowded } from '../pictures/nearFields';

type Names = ReadonlyMap<string, string>;
const NONE: Names = new Map();

const isBox = ({ type }: FormWidget) => type === 'checkbox' || type === 'radio';
/** Boxes of one question differ by their answers alone, such as "Choix 1". */
const isChoice = (widget: FormWidget) => isBox(widget) && widget.kind === 'radio';
/** Few forms tell more of a field than "f1_01" or "txtNoms". */
const isCode = (tooltip: string) => !tooltip || /^\S*([a-z][A-Z]|[\d_])\S*$/.test(tooltip);
const lacksWords = (widget: FormWidget) => !!widget.kind && (isCode(widget.tooltip) || isChoice(widget));

/** For who hears a form: what the page prints beside the fields that have no words of their own, by their ids. */
export function usePrintedNames({ page, source, rotation }: PageFrame, widgets: readonly FormWidget[]): Names {
  const [names, setNames] = useState(NONE);
  useEffect(() => {
    if (!isCrowded(widgets) && widgets.some(lacksWords))
      return whenFound(printedNames({ page, source, rotation }, widgets), setNames);
  }, [page, source, rotation, widgets]);
  return names;
}

async function printedNames(
  { page, source, rotation }: Pick<PageFrame, 'page' | 'source' | 'rotation'>,
  widgets: readonly FormWidget[],
): Promise<Names> {
  await giveWay();
  const { pdf, pageIndex } = await textViewFor(page, source);
  const { visible } = await readFragments(await enginePage(pdf, pageIndex));
  const toText = readingMatrix(rotation);
  const words = [
    ...labelWords(visible.map(item => ({ ...item, transform: multiplyMatrices(item.transform, toText) }))),
    ...page.ocrWords.filter(isInText).map(({ text, rect }) => ({ text, rect: transformRect(toText, rect) })),
  ];
  const rectOf = ({ rect }: FormWidget) => transformRect(toText, rect);
  const fields = widgets.map(rectOf);
  const questions = groupBy(widgets.filter(lacksWords), widget => (isChoice(widget) ? widget.name : widget.id));
  return new Map(
    [...questions.values()].flatMap(places => {
      const rects = places.map(rectOf);
      const names = places.some(isBox)
        ? printedChoices(rects, words, fields)
        : rects.map(rect => labelFor(rect, words));
      return places.map(({ id }, at) => [id, names[at] ?? ''] as const);
    }),
  );
}
