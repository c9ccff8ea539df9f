// Files as notes: one that is attached to a place of a page, and one whose text becomes that of a note.

import { mimeOf } from '../../../../core/attachments/mimeOf';
import type { Annotation, CommentOf } from '../../../../core/comments/annotation';
import { canOpenAttachment } from '../../../../core/document/canOpenAttachment';
import { readText } from '../../../../core/document/readText';
import { t } from '../../../i18n';
import { addComment, binaries, commentsUi, mayComment } from '../../../state/comments/comments';
import { setHint, setNotice, setStatus } from '../../../state/frame/status';
import { lookAgain } from '../../../state/redaction/redactionTraces';
import { chooseTool, toolUsed } from '../../../state/tools';
import type { AppWindow } from '../../../window/appWindow';
import { pick } from '../../../window/pick';
import { openAttachedPdf, openInProgram } from '../../actions/followLinks';
import { takesSaved } from '../../files/incoming/takesSaved';
import { LARGEST_FILE, tellTooLarge } from '../../files/incoming/tooLarge';
import { askConfirm } from '../../kit/dialogs/prompts';

/** A longer one can no longer be read in a note, here or elsewhere. */
const LARGEST_TEXT = 1024 ** 2;

function waitForPlace(
  app: AppWindow,
  file: { name: string } & Pick<CommentOf<'note'>, 'attachment'> & { text?: string },
) {
  chooseTool(app, 'note');
  app.set(commentsUi, { pendingFile: file });
  const { name } = file;
  setHint(
    app,
    t('Cliquez sur la page à l’endroit où placer « {name} », ou appuyez sur Entrée (Échap pour annuler).', { name }),
  );
}

export async function attachComment(app: AppWindow) {
  if (!mayComment(app)) return;
  const [file] = await pick(app).files(t('Fichier à joindre'), [], false);
  if (!file) return;
  const { name, bytes } = file;
  const size = bytes.length;
  if (size > LARGEST_FILE) return tellTooLarge(app, name, size);
  if (!(await takesSaved(app, [file]))) return;
  waitForPlace(app, { name, attachment: { name, binary: binaries.keep(bytes), mime: mimeOf(name), size } });
}

export async function textFileNote(app: AppWindow) {
  if (!mayComment(app)) return;
  const filter = { name: t('Texte'), extensions: ['txt', 'csv', 'log', 'md'] };
  const [file] = await pick(app).files(t('Fichier texte à placer dans une note'), [filter], false);
  if (!file) return;
  const { name, bytes } = file;
  if (bytes.length > LARGEST_TEXT) return tellTooLarge(app, name, bytes.length, LARGEST_TEXT);
  const text = readText(bytes);
  if (text === undefined) return setNotice(app, t('« {name} » n’est pas un fichier texte.', { name }));
  waitForPlace(app, { name, text });
}

/** What the note that is being placed takes from the file that was chosen for it. */
export function placeFile(app: AppWindow, pageId: string, note: CommentOf<'note'>) {
  const { pendingFile } = app.get(commentsUi);
  if (!pendingFile) return false;
  const { name, text = '', attachment } = pendingFile;
  app.set(commentsUi, { pendingFile: null });
  addComment(app, pageId, { ...note, contents: text, ...(attachment && { icon: 'Paperclip', attachment }) });
  lookAgain(app);
  toolUsed(app);
  setStatus(
    app,
    attachment
      ? t('Fichier « {name} » joint à cet endroit de la page.', { name })
      : t('Contenu de « {name} » placé dans une note.', { name }),
  );
  return true;
}

/** After a question, and never a program. */
export async function openNoteFile(app: AppWindow, comment: Annotation) {
  const attachment = comment.kind === 'note' && comment.attachment;
  if (!attachment) return;
  const { name } = attachment;
  const isPdf = /\.pdf$/i.test(name);
  if (!isPdf && !canOpenAttachment(name))
    return setNotice(app, t('« {name} » : ce type de fichier ne s’ouvre pas depuis un commentaire.', { name }));
  const agrees = await askConfirm({
    title: t('Ouvrir le fichier joint'),
    message: t(
      'Ouvrir le fichier joint « {name} » ? Un fichier peut contenir un programme malveillant : ouvrez-le seulement si vous connaissez sa provenance.',
      { name },
    ),
    confirm: t('Ouvrir'),
  });
  if (!agrees) return;
  const bytes = binaries.get(attachment.binary);
  if (!bytes) return setNotice(app, t('« {name} » est illisible.', { name }));
  if (isPdf) await openAttachedPdf(app, name, bytes);
  else await openInProgram(app, name, bytes);
}
