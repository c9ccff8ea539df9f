import { isName } from '../content/operands';
import { type EndedPath, type Paint, PaintWalk, PLAIN_PAINT, paintInForm } from '../content/paints';
import { formId } from './glyphs/operations';
import type { ContentText, PageText } from './pageText';

/** Hears of an operation how it paints, and of the path that it ends, if it ends one. */
type Follower = (content: ContentText, op: number, paint: Paint, path: EndedPath | undefined) => void;

/** Goes through the operations of a page and, where it draws them, of its forms. */
export function followPaints({ streams }: Pick<PageText, 'streams'>, follow: Follower, around = PLAIN_PAINT) {
  const page = streams.get('');
  if (page) go(page, around);

  function go(content: ContentText, around: Paint) {
    const { ops, resources } = content;
    const walk = new PaintWalk(ops, resources, around);
    for (const [index, { op, args }] of ops.entries()) {
      const path = walk.take(index);
      follow(content, index, walk.paint, path);
      const [name] = args;
      const form = op === 'Do' && isName(name) ? streams.get(formId(content, name.v, index)) : undefined;
      if (form) go(form, paintInForm(form.stream?.dict, walk.paint));
    }
  }
}
