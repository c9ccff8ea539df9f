import type { ContentText, PageText } from '../text/pageText';

const [PERCENT, SPACE, LINE_FEED, RETURN] = [0x25, 0x20, 0x0a, 0x0d];

/** Comments draw nothing, but may repeat what is redacted. Spaces take their place, so that all else keeps its own. */
export const withoutComments = (text: PageText): PageText => ({
  ...text,
  streams: new Map(Array.from(text.streams, ([id, content]) => [id, { ...content, data: blanked(content) }])),
});

/** Those between two operations. Only what is changed is copied. */
function blanked({ data, ops }: ContentText): Uint8Array {
  let result = data;
  let next = 0;
  for (let at = data.indexOf(PERCENT); at >= 0; ) {
    while ((ops[next]?.end ?? Infinity) <= at) next++;
    const { start = data.length, end = data.length } = ops[next] ?? {};
    if (start <= at) {
      at = data.indexOf(PERCENT, end);
      continue;
    }
    if (result === data) result = data.slice();
    while (at < start && data[at] !== LINE_FEED && data[at] !== RETURN) result[at++] = SPACE;
    at = data.indexOf(PERCENT, at);
  }
  return result;
}
