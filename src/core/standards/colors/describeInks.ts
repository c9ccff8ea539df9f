import { asName, asStream, dictOf, ensureDict, listAt, numberAt, setEntry } from '../../pdf/objects';
import { PDFArray, type PDFContext, type PDFObject, PDFRawStream } from '../../pdf/pdflib';
import { deflate } from '../../pdf/streams/deflate';
import { readableBytes } from '../../pdf/streams/streamBytes';
import { latin1, latin1Bytes } from '../../pdf/strings';
import { colorsOf } from '../inspection/colors';
import type { Inspection } from '../inspection/inspection';
import { inksOf, namesIn, undescribedIn } from './inks';

/** Tells of each ink how it looks alone, where a space only tells how several look together. */
export async function describeInks(seen: Inspection) {
  const { context } = seen.doc;
  const known = new Map(inksOf(seen).flatMap(({ name, space }) => (space ? [[name, space] as const] : [])));
  for (const { space } of seen.once(colorsOf).inks) {
    if (!(space instanceof PDFArray) || asName(space.lookup(0)) !== 'DeviceN') continue;
    for (const name of undescribedIn(space)) {
      const tint = known.has(name) ? undefined : await tintAlone(context, space.get(3), namesIn(space), name);
      const alone = known.get(name) ?? (tint && context.obj(['Separation', name, space.get(2), tint]));
      if (!alone) continue;
      known.set(name, alone);
      if (!dictOf(space.lookup(4))) space.set(4, context.obj({}));
      const details = dictOf(space.lookup(4));
      if (details) setEntry(ensureDict(details, 'Colorants'), name, alone);
    }
  }
}

/** The function of all inks as one of a single ink, without the others. Only a program can be told so. */
async function tintAlone(context: PDFContext, tint: PDFObject, names: readonly string[], name: string) {
  if (names.length === 1) return tint;
  const stream = asStream(context.lookup(tint));
  const program = latin1(readableBytes(stream) ?? new Uint8Array()).trim();
  if (!stream || numberAt(stream.dict, 'FunctionType') !== 4 || !program.startsWith('{')) return undefined;
  const at = names.indexOf(name);
  const others = [...names.slice(0, at).map(() => '0 exch'), ...names.slice(at + 1).map(() => '0')];
  const entries = { FunctionType: 4, Domain: [0, 1], Range: listAt(stream.dict, 'Range') as PDFObject[] };
  const alone = await deflate(latin1Bytes(`{ ${others.join(' ')} ${program.slice(1)}`));
  return context.register(PDFRawStream.of(context.obj({ ...entries, Filter: 'FlateDecode' }), alone));
}
