import { storedId } from '../../../core/document/attachment';
import { type DocumentSource, editableDoc } from '../../pdf/opening/source';

/** The id of what a file's link opens. The engine tells a name alone, which several attachments may have. */
export async function linkedAttachment(source: DocumentSource, annotationId: string): Promise<string | undefined> {
  const [{ storedAttachments }, { asDict, dictAt, objectAt, refOfId }, { keyBytes }, doc] = await Promise.all([
    import('../../../core/attachments/readAttachments'),
    import('../../../core/pdf/objects'),
    import('../../../core/pdf/trees'),
    editableDoc(source),
  ]);
  const ref = refOfId(annotationId);
  const step = dictAt(dictAt(ref && asDict(doc.context.lookup(ref)), 'A'), 'T');
  const wanted = keyBytes(objectAt(step, 'N'));
  const found = storedAttachments(doc).find(({ key }) => keyBytes(key) === wanted);
  return found && storedId({ sourceId: source.id, rank: found.rank });
}
