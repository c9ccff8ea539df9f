import { joinBytes } from '../../../shared/joinBytes';
import type { Binaries } from '../../document/binaries';
import type { PageRef } from '../../document/pageRef';
import { attributes, element, OWN_NAMESPACE, XFDF_NAMESPACE } from './xfdf/markup';
import { roundedComment } from './xfdf/roundedComment';
import { stampLooks } from './xfdf/stampLooks';
import { writeXfdfComment } from './xfdf/writeComment';

/** An XFDF file of all comments. `fileName` is that of their document. */
export async function exportCommentsXfdf(
  pages: readonly Pick<PageRef, 'annotations'>[],
  fileName: string | undefined,
  binaries: Pick<Binaries, 'get'>,
): Promise<Uint8Array> {
  const encoder = new TextEncoder();
  const comments = pages.map(({ annotations }) => annotations.map(roundedComment));
  const looks = await stampLooks(comments.flat(), binaries);
  // Each page by itself: with their pictures and files, they may be longer than a text can be.
  const lines = (written: readonly string[]) => encoder.encode(written.map(line => `${line}\n`).join(''));
  return joinBytes([
    lines([
      '<?xml version="1.0" encoding="UTF-8"?>',
      `<xfdf xmlns="${XFDF_NAMESPACE}" xmlns:opdf="${OWN_NAMESPACE}" xml:space="preserve">`,
      '<annots>',
    ]),
    ...comments.map((ofPage, index) =>
      lines(ofPage.flatMap(comment => writeXfdfComment(comment, index, binaries, looks.get(comment)))),
    ),
    lines(['</annots>', ...(fileName ? [element('f', attributes({ href: fileName }))] : []), '</xfdf>']),
  ]);
}
