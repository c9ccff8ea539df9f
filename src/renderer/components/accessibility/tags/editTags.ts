import type { TagEdit, TagEditResult, TagNode, TagPath } from '../../../../core/accessibility/tags/tagTree';
import { clearRedactions } from '../../../../core/redaction/zones';
import { t } from '../../../i18n';
import { baseName, documentState } from '../../../state/document/document';
import { mayModify } from '../../../state/document/protection';
import { reopenBuilt } from '../../../state/document/reopenBuilt';
import { setStatus, untilFree } from '../../../state/frame/status';
import { finishTyping } from '../../../state/typing/typing';
import type { ActionWindow, AppWindow } from '../../../window/appWindow';
import { unlockAttachments } from '../../files/passwords/unlockAttachments';
import { leftOut } from '../../files/saving/leftOut';
import { tagAt } from './tagLines';
import { readTags, type TagReading, unpackTags } from './tagReading';

export interface TagChange {
  result: TagEditResult;
  /** The tags that the document has now. */
  reading: TagReading;
}

/**
 * The document goes on from a build in which one change of its tags was made: from then on they are its own. What waits
 * to be redacted goes on waiting. Nothing is answered when the change was not made.
 */
export async function editTags(
  app: AppWindow,
  label: string,
  edit: TagEdit,
  read: TagReading,
): Promise<TagChange | undefined> {
  if (!(await untilFree(app)) || !mayModify(app, label)) return undefined;
  finishTyping(app);
  let change: TagChange | undefined;
  await app.run(label, async app => {
    change = await apply(app, edit, read);
  });
  return change;
}

async function apply(app: ActionWindow, edit: TagEdit, read: TagReading): Promise<TagChange | undefined> {
  if (!(await unlockAttachments(app))) return undefined;
  for (let known = read; ; ) {
    const { snapshot, revision } = app.get(documentState);
    if (revision !== known.revision) known = await readAgain(app, edit, known);
    const choices = {
      title: app.get(baseName),
      isWhole: true,
      keepLayerState: false,
      tagEdit: edit,
      signal: app.signal,
    };
    const built = await app.doc.build(clearRedactions(snapshot.pages), choices);
    const { tree = [], ...result } = built.tagEdit ?? {};
    // There was nothing to change: the document keeps its steps of undo. An artifact may have been a tag without content.
    if (built.tagEdit?.count === 0 && edit.kind !== 'artifact') return { result, reading: known };
    const goesOn = await reopenBuilt(app, snapshot, built.bytes, {
      unsaved: true,
      marked: snapshot.pages,
    });
    // Who goes on working meanwhile loses nothing.
    if (!goesOn) continue;
    const { revision: now } = app.get(documentState);
    const done = t(
      'Balises modifiées : ce changement et les précédents ne s’annulent plus. Enregistrez le document pour garder le résultat.',
    );
    setStatus(app, [leftOut(built, t('Balises modifiées')), done].filter(Boolean).join(' — '));
    return { result, reading: await unpackTags(tree, now) };
  }
}

/** A path may lead to another tag once a comment has gone: that one must not be changed in its place. */
async function readAgain(app: ActionWindow, edit: TagEdit, before: TagReading) {
  const now = await readTags(app, app.signal);
  const isSame = (path: TagPath) => factsOf(tagAt(before.tree.kids, path)) === factsOf(tagAt(now.tree.kids, path));
  if (!pathsIn(edit).every(isSame))
    throw new Error(t('les balises du document ont changé entre-temps, choisissez de nouveau la balise'));
  return now;
}

const factsOf = (node: TagNode | undefined) => JSON.stringify({ ...node, kids: node?.kids.length });

function pathsIn(edit: TagEdit): readonly TagPath[] {
  switch (edit.kind) {
    case 'move':
      return [edit.from, edit.toParent];
    case 'merge':
      return edit.paths;
    case 'add':
      return [edit.parent];
    case 'content':
      return edit.parent ? [edit.parent] : [];
    case 'remove':
    case 'properties':
    case 'artifact':
      return [edit.path];
    default:
      return [];
  }
}
