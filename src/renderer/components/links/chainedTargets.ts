import { placeTarget } from '../../../core/document/fileLinks';
import type { LinkTarget } from '../../../core/document/linkTarget';
import { placeholderId } from '../../../core/document/pageRef';
import { type DocumentSource, editableDoc } from '../../pdf/opening/source';
import { pagePlaces } from '../../state/document/sourceLists';
import type { AppWindow } from '../../window/appWindow';

/** What a link of a file does after its first action: the engine tells that one alone. */
export async function chainedTargets(
  app: AppWindow,
  source: DocumentSource,
  annotationId: string,
): Promise<LinkTarget[]> {
  const [{ chainOf }, { resolverOf }, { asDict, dictAt, refOfId }, doc] = await Promise.all([
    import('../../../core/links/readTargets'),
    import('../../../core/links/destinations'),
    import('../../../core/pdf/objects'),
    editableDoc(source),
  ]);
  const ref = refOfId(annotationId);
  const action = dictAt(ref && asDict(doc.context.lookup(ref)), 'A');
  const places = app.get(pagePlaces);
  return chainOf(action, { resolver: resolverOf(doc), pageIdOf: placeholderId }).map(target =>
    placeTarget(target, source.id, index => places(source.id, index)),
  );
}

/**
 * The further steps of many links, by their ids; only where there are any. A file that our own reader can't open tells
 * none.
 */
export async function chainsOf(app: AppWindow, source: DocumentSource, annotationIds: readonly string[]) {
  const read = annotationIds.map(async id => [id, await chainedTargets(app, source, id)] as const);
  const chains = await Promise.all(read).catch(() => []);
  return new Map(chains.filter(([, then]) => then.length > 0));
}
