import { joinBytes } from '../../../shared/joinBytes';
import type { Binaries } from '../../document/binaries';
import type { PageRef } from '../../document/pageRef';
import { writeXfdfComment } from './writeXfdfComment';
import { attributes, element, OWN_NAMESPACE, XFDF_NAMESPACE } from './xfdfFile';

/** An XFDF file of all comments. `fileName` is that of their document. */
export function exportCommentsXfdf(
  pages: readonly Pick<PageRef, 'annotations'>[],
  fileName: string | undefined,
  binaries: Pick<Binaries, 'get'>,
): Uint8Array {
  const encoder = new TextEncoder();
  // Each page by itself: with their pictures and files, they may be longer than a text can be.
  const lines = (written: readonly string[]) => encoder.encode(written.map(line => `${line}\n`).join(''));
  return joinBytes([
    lines([
      '<?xml version="1.0" encoding="UTF-8"?>',
      `<xfdf xmlns="${XFDF_NAMESPACE}" xmlns:opdf="${OWN_NAMESPACE}" xml:space="preserve">`,
      '<annots>',
    ]),
    ...pages.map(({ annotations }, index) =>
      lines(annotations.flatMap(comment => writeXfdfComment(comment, index, binaries))),
    ),
    lines(['</annots>', ...(fileName ? [element('f', attributes({ href: fileName }))] : []), '</xfdf>']),
  ]);
}
