import { useEffect, useState } from 'react';
import { inflate, type Rect, transformRect } from '../../../../core/geometry/geometry';
import { displaySize, displayTransform, pageSize } from '../../../../core/geometry/pageSize';
import { blockOf, type SpellTarget } from '../../../../core/spelling/targets';
import type { WordSpan } from '../../../../core/spelling/words';
import { boxOfRect } from '../../../../core/viewer/pageLayout';
import { t } from '../../../i18n';
import { sizeIn } from '../../../pdf/opening/source';
import { documentState, sourceLookup } from '../../../state/document/document';
import { useAppWindow, useSlice } from '../../../window/hooks';
import { PagePart } from '../../kit/pages/PagePart';
import { whenFound } from '../../kit/whenFound';
import { zonesOfWord } from './zonesOfWord';

/** Around the text, in points: in more, parts of the lines above and below would be seen. */
const MARGIN = 1.5;
/** The room that the picture has, in pixels. */
const ROOM = { width: 630, height: 130 };
const MOST_SCALE = 1.6;

/** The text on its page, as far as it stands around the word. */
export function WordInPlace({ target, span }: { target: SpellTarget; span: WordSpan }) {
  const app = useAppWindow();
  const page = useSlice(documentState, ({ pages }) => pages.find(({ id }) => id === target.pageId));
  const source = page && app.get(sourceLookup)(page.sourceId);
  const size = page && sizeIn(source, page);
  const part = linesAround(target, span);
  const [found, setFound] = useState<{ span: WordSpan; zones: readonly Rect[] }>();
  useEffect(() => {
    if (page && source) return whenFound(zonesOfWord(source, page, target, span), zones => setFound({ span, zones }));
  }, [source, page, target, span]);
  if (!page || !source || !size || !part) return null;
  const rect = inflate(part, MARGIN);
  const { width, height } = displaySize(pageSize(rect, size.rotate), page.rotation);
  const scale = Math.min(MOST_SCALE, ROOM.width / width, ROOM.height / height);
  const transform = displayTransform(size, page.rotation, scale);
  const zones = found?.span === span ? found.zones : [];
  // Until the next text is drawn, the picture of the last one would stand for it, without the word.
  return (
    <PagePart key={`${page.id} ${rect}`} {...{ page, source, scale, size, rect }} label={t('Le mot sur sa page')}>
      {zones.map(zone => (
        <div key={String(zone)} className="spell-place" style={boxOfRect(transformRect(transform, zone))} />
      ))}
    </PagePart>
  );
}

function linesAround(target: SpellTarget, { start }: WordSpan): Rect | undefined {
  const { rect } = target;
  const block = blockOf(target);
  if (!rect || !block || block.lines.length < 4 || Math.abs(block.angle) > 1) return rect;
  let before = 0;
  const line = block.lines.find(({ text }) => {
    before += text.length + 1;
    return before > start;
  });
  const y = (line ?? block.lines.at(-1))?.origin[1] ?? rect[1];
  const [left, bottom, right, top] = rect;
  return [left, Math.max(bottom, y - 1.5 * block.lineSpacing), right, Math.min(top, y + 2 * block.lineSpacing)];
}
