import { joinBytes } from '../../../shared/joinBytes';
import { addResource, isolateResources, ownResources } from '../../content/resources';
import { formatName } from '../../content/writeContent';
import { deleteEntries, dictAt, ensureDict, setEntry } from '../../pdf/objects';
import type { PDFDict, PDFObject, PDFPage, PDFStream } from '../../pdf/pdflib';
import { deflate } from '../../pdf/streams/deflate';
import { latin1Bytes } from '../../pdf/strings';
import type { ContentText, PageText } from '../pageText';
import { spliceContent } from './spliceContent';

/** What takes the place of operations: by the id of their content, then by their index. After 3 and before 4 comes 3.5. */
export type Replacements = Map<string, Map<number, string>>;

export function replaceOperation(replacements: Replacements, { id }: Pick<ContentText, 'id'>, op: number, by: string) {
  const ofContent = replacements.get(id) ?? new Map<number, string>();
  replacements.set(id, ofContent.set(op, by));
}

/**
 * The page's own content with other operations in the place of some, for `setPageContent`. A form that changes is copied
 * under a name of its own for the one drawing that is meant: wherever else it is drawn, it stays as it is.
 * `replacements` gets the new names too. From now on the page has resources of its own.
 */
export function rewriteContent(page: PDFPage, { streams }: PageText, replacements: Replacements): Uint8Array {
  const { context } = page.doc;
  isolateResources(page);
  /** Of the contents that draw something under a new name. */
  const resources = new Map<string, PDFDict>([['', ensureDict(page.node, 'Resources')]]);
  function resourcesOf(content: ContentText) {
    const own = resources.get(content.id) ?? ownResources(content.resources ?? context.obj({}));
    resources.set(content.id, own);
    return own;
  }
  const rewritten = (content: ContentText) =>
    spliceContent(
      { ...content, resources: resources.get(content.id) ?? content.resources },
      replacements.get(content.id),
    );

  // Every form comes after its caller, to which it gives a name to replace.
  for (const content of [...streams.values()].reverse()) {
    const { id, stream, caller } = content;
    if (!stream || !caller || !replacements.get(id)?.size) continue;
    const around = streams.get(caller.id) as ContentText;
    const { data, draws } = rewritten(content);
    // Where it was drawn must not be told by a form without anything in it.
    if (!draws) {
      replaceOperation(replacements, around, caller.op, '');
      continue;
    }
    const copy = copyForm(stream, data);
    // Whoever has replaced operations may have given it resources that these need.
    const own = resources.get(id) ?? content.resources;
    if (own !== dictAt(copy.dict, 'Resources')) setEntry(copy.dict, 'Resources', own);
    const name = addResource(resourcesOf(around), 'XObject', context.register(copy));
    replaceOperation(replacements, around, caller.op, `${formatName(name)} Do`);
  }
  return rewritten(streams.get('') as ContentText).data;
}

/** A copy of a form, tile or group with other content. */
export function copyForm({ dict }: PDFStream, data: Uint8Array): PDFStream {
  const copy = dict.context.flateStream(data);
  for (const key of dict.keys()) if (!copy.dict.has(key)) copy.dict.set(key, dict.get(key) as PDFObject);
  deleteEntries(copy.dict, 'DecodeParms', 'DL', 'F', 'FFilter', 'FDecodeParms');
  // These describe the form as it was: what a program keeps for itself, and its place in the structure.
  deleteEntries(copy.dict, 'PieceInfo', 'Metadata', 'AF', 'OPI', 'Ref', 'StructParents', 'StructParent');
  return copy;
}

/**
 * The page draws this in place of all that it drew. `after` comes last, in the state in which a page begins: `depth`
 * counts the states that the content leaves open. The page has it at once, and packed when the promise is kept: who changes
 * many pages need not wait for each.
 */
export async function setPageContent(page: PDFPage, content: Uint8Array, depth: number, after = '') {
  const end = latin1Bytes(`\n${'Q\n'.repeat(depth + 1)}${after && `q\n${after}\nQ\n`}`);
  const { context } = page.doc;
  const data = joinBytes([latin1Bytes('q\n'), content, end]);
  const plain = context.stream(data);
  const ref = context.register(plain);
  setEntry(page.node, 'Contents', ref);
  const packed = await deflate(data);
  if (context.lookup(ref) === plain) context.assign(ref, context.stream(packed, { Filter: 'FlateDecode' }));
}
