import type { Binaries } from '../../../document/binaries';
import { asStream, setEntry } from '../../../pdf/objects';
import { PDFDocument, type PDFRef } from '../../../pdf/pdflib';
import { createFontsFor } from '../../../systemFonts/fontsFor';
import type { Annotation, Stamp } from '../../annotation';
import { writeAppearance } from '../../file/appearance';
import { createCommentStreams } from '../../file/commentStreams';
import { heldBinaries } from '../../file/heldBinaries';
import { appearanceXml } from './appearanceXml';

/** What the stamps among the comments look like, in XML: other programs know neither their labels nor our pictures. */
export async function stampLooks(
  comments: readonly Annotation[],
  binaries: Pick<Binaries, 'get'>,
  onLost: () => void,
): Promise<ReadonlyMap<Annotation, string>> {
  const stamps = comments.filter((comment): comment is Stamp => comment.kind === 'stamp');
  if (!stamps.length) return new Map();
  const out = await PDFDocument.create({ updateMetadata: false });
  const streams = createCommentStreams(out, new Map(), heldBinaries([{ annotations: stamps }], binaries));
  let hasLostLetters = false;
  const fontsFor = await createFontsFor(out, [], () => {
    hasLostLetters = true;
  });
  const forms = new Map<Stamp, PDFRef>();
  for (const stamp of stamps) {
    const picture = stamp.image && (await streams.picture(stamp.image.binary));
    if (stamp.image && !picture) onLost();
    hasLostLetters = false;
    const form = writeAppearance(out, fontsFor, stamp, picture);
    // The stamp's label tells more than a row of question marks.
    if (!hasLostLetters) forms.set(stamp, form);
  }
  // Only now do the fonts have their objects.
  await out.flush();
  return new Map(
    Array.from(forms, ([stamp, ref]) => {
      const form = asStream(out.context.lookup(ref));
      // The frame that the file names has no margin.
      if (form) setEntry(form.dict, 'BBox', stamp.rect);
      return [stamp, form ? appearanceXml(form) : ''];
    }),
  );
}
