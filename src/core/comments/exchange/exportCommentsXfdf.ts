import { joinBytes } from '../../../shared/joinBytes';
import type { Binaries } from '../../document/binaries';
import type { PageRef } from '../../document/pageRef';
import { totalRotation } from '../../geometry/pageSize';
import type { TurnedPage } from '../../placed/placeOnSheet';
import { leadersAmong } from '../proposals';
import { attributes, element, numberList, OWN_NAMESPACE, XFDF_NAMESPACE } from './xfdf/markup';
import { roundedComment } from './xfdf/roundedComment';
import { stampLooks } from './xfdf/stampLooks';
import { writeXfdfComment } from './xfdf/writeComment';

export { localPdfDate as pdfDate } from '../../pdf/dates';

/** Put together by so many comments: as one text, their files and pictures could be longer than a text can be. */
const PORTION = 100;

/**
 * An XFDF file of all comments. `fileName` is that of their document. `onLost` hears of each picture or file that can't
 * be read.
 */
export async function exportCommentsXfdf(
  pages: readonly (Pick<PageRef, 'annotations'> & { sheet?: TurnedPage | undefined })[],
  fileName: string | undefined,
  binaries: Pick<Binaries, 'get'>,
  onLost = () => {},
): Promise<Uint8Array> {
  const comments = pages.map(({ annotations }) => annotations.map(roundedComment));
  const looks = await stampLooks(comments.flat(), binaries, onLost);
  for (const comment of comments.flat()) {
    if (comment.kind === 'note' && comment.attachment && !binaries.get(comment.attachment.binary)) onLost();
  }
  const encoder = new TextEncoder();
  const parts: Uint8Array[] = [];
  const add = (lines: readonly string[]) => parts.push(encoder.encode(`${lines.join('\n')}\n`));

  add([
    '<?xml version="1.0" encoding="UTF-8"?>',
    `<xfdf xmlns="${XFDF_NAMESPACE}" xmlns:opdf="${OWN_NAMESPACE}" xml:space="preserve">`,
    ...pages.flatMap(({ annotations, sheet }, page) => (annotations.length && sheet ? sheetElement(page, sheet) : [])),
    '<annots>',
  ]);
  for (const [page, ofPage] of comments.entries()) {
    const leaders = leadersAmong(ofPage);
    for (let at = 0; at < ofPage.length; at += PORTION) {
      const portion = ofPage.slice(at, at + PORTION);
      add(
        portion.flatMap(comment => writeXfdfComment(comment, page, binaries, looks.get(comment), leaders.get(comment))),
      );
    }
  }
  add(['</annots>', ...(fileName ? [element('f', attributes({ href: fileName }))] : []), '</xfdf>']);
  return joinBytes(parts);
}

/** XFDF has no word for how large a page is: on a larger scan of it, comments would lie beside what they speak of. */
const sheetElement = (page: number, { size, rotation }: TurnedPage) =>
  element('opdf:sheet', attributes({ page, view: numberList(size.view), rotate: totalRotation(size, rotation) }));
