import { extentsAt } from '../../../../core/advancedEditor/layout/pushes';
import type { Pages } from '../../../../core/document/pageList';
import type { PageRef } from '../../../../core/document/pageRef';
import { moveRect, type Rect } from '../../../../core/geometry/geometry';
import { sizeIn } from '../../../pdf/opening/source';
import { textFlow } from '../../../state/advancedEditor/textFlow';
import { sourceLookup } from '../../../state/document/document';
import type { AppWindow } from '../../../window/appWindow';
import { geomOf } from './printedPages';

/** In points: letters end above the lower edge of their box. */
const SLACK = 3;

/** The ids of written pages with text below their lower edge, where nobody reads it: a row can be higher than a page. */
export function belowPage(app: AppWindow, before: Pages, written: Pages): ReadonlySet<string> {
  const { pages, arrivals } = app.get(textFlow);
  const former = new Map(before.map(page => [page.id, page]));
  const isLosing = (page: PageRef) => {
    const size = sizeIn(app.get(sourceLookup)(page.sourceId), page);
    if (!size) return false;
    const { view, rotation } = geomOf(size, page);
    const isBelow = (rect: Rect) => extentsAt(rect, rotation).perp[0] < extentsAt(view, rotation).perp[0] - SLACK;
    const { places = [], leaving = [] } = (arrivals.get(page.id) ?? pages.get(page.id))?.flow ?? {};
    const gone = new Set(leaving.map(({ block }) => block.key));
    const stood = new Set(former.get(page.id)?.objects.flatMap(({ id, rect }) => (isBelow(rect) ? id : [])));
    return (
      page.objects.some(
        object => object.kind === 'text' && !!object.text.trim() && isBelow(object.rect) && !stood.has(object.id),
      ) ||
      places.some(
        ({ block, from, by }) =>
          !gone.has(block.key) && !!block.flowText.trim() && !isBelow(from) && isBelow(moveRect(from, by)),
      )
    );
  };
  return new Set(written.filter(isLosing).map(({ id }) => id));
}
