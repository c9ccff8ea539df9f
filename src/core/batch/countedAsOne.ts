import { mapTemplates, templatesOf } from '../decorations/headerFooter';
import type { FileOptions } from './options';

const COUNTED = /\{pages?\}/;
/** What each file has of its own. */
const OWN = /\{(title|author|subject|created|bates\d*)\}/;

type Decorations = Pick<FileOptions, 'headerFooter' | 'watermark'>;

function countOf(texts: readonly string[]): 'none' | 'whole' | 'eachFile' {
  if (!texts.some(text => COUNTED.test(text))) return 'none';
  return texts.some(text => OWN.test(text)) ? 'eachFile' : 'whole';
}
const headerCount = ({ headerFooter }: Decorations) => countOf(headerFooter ? templatesOf(headerFooter) : []);
const watermarkCount = ({ watermark }: Decorations) =>
  countOf(
    watermark ? [watermark, ...(watermark.extra ?? [])].flatMap(({ kind, text }) => (kind === 'text' ? text : [])) : [],
  );

/**
 * Of files that become one document, what tells page numbers comes to the whole, and has its numbers. The parts get an
 * empty one, in place of any that they came with.
 */
export function countedAsOne(options: Decorations): { parts: Decorations; whole: Decorations } {
  const { headerFooter, watermark } = options;
  const header = headerCount(options) === 'whole' && headerFooter;
  const mark = watermarkCount(options) === 'whole' && watermark;
  return {
    parts: {
      ...(header && { headerFooter: mapTemplates(header, () => '') }),
      ...(mark && { watermark: { ...mark, kind: 'text', text: '', extra: [] } }),
    },
    whole: { ...(header && { headerFooter: header }), ...(mark && { watermark: mark }) },
  };
}

/** Whether pages are counted file by file all the same, since their numbers stand beside what each file has of its own. */
export const countsEachFile = (options: Decorations) =>
  [headerCount(options), watermarkCount(options)].includes('eachFile');
