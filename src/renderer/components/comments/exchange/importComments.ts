import { type Addition, addImported } from '../../../../core/comments/exchange/addImported';
import type { ImportedComments } from '../../../../core/comments/exchange/importedComments';
import { binariesOf } from '../../../../core/comments/file/binariesOf';
import type { PageRef } from '../../../../core/document/pageRef';
import { latin1 } from '../../../../core/pdf/strings';
import { t } from '../../../i18n';
import { type DocumentFile, sizeIn } from '../../../pdf/opening/source';
import { allCommentsRead } from '../../../state/comments/allCommentsRead';
import { binaries, endHiding, mayComment } from '../../../state/comments/comments';
import { documentState } from '../../../state/document/document';
import { setNotice, setStatus } from '../../../state/frame/status';
import type { ActionWindow, AppWindow } from '../../../window/appWindow';
import { pick } from '../../../window/pick';
import { readable } from '../../files/incoming/takeable';
import { notOpened } from '../../files/opening/notOpened';
import type { CommentFile } from './commentFiles';
import { drawStamps } from './drawStamps';
import { IMPORT_FILTERS } from './formats';
import { withCommentFiles } from './inWorker';

/** Takes over the comments of a file that holds nothing else, or of another version of the document. */
export async function importComments(app: AppWindow) {
  if (!mayComment(app)) return;
  const filters = IMPORT_FILTERS.map(({ name, extensions }) => ({ name: t(name), extensions }));
  const [file] = await pick(app).files(t('Commentaires à importer'), filters);
  if (file) await app.run(t('import des commentaires'), app => importFrom(app, file));
}

async function importFrom(app: ActionWindow, picked: DocumentFile) {
  const kind = kindOf(picked);
  const file = kind === 'pdf' ? await readable(app, picked) : picked;
  if (!file) return;
  const { bytes, password } = file;
  await allCommentsRead(app);
  const pageCount = app.get(documentState).pages.length;
  const read = await withCommentFiles(
    call =>
      call('read', { kind, bytes, password }, pageCount).catch(error => {
        throw kind === 'pdf' ? notOpened(Object.assign(error, { fileIndex: 0 }), [file]) : error;
      }),
    app.signal,
  );
  const found = await drawStamps(read.found);

  app.signal.throwIfAborted();
  const { pages } = app.get(documentState);
  const viewOf = (page: PageRef) => sizeIn(app.doc.source(page.sourceId), page)?.view;
  const addition = addImported(pages, found, viewOf);
  const named = binariesOf(addition.pages);
  for (const [id, bytes] of read.held) if (named.has(id)) binaries.put(id, bytes);
  app.doc.update(() => addition.pages);
  if (addition.added) endHiding(app);
  const isLess = found.ignored > 0 || found.isIncomplete;
  (isLess ? setNotice : setStatus)(
    app,
    kind === 'pdf' ? versionText(file, found, addition) : fileText(found, addition),
  );
}

function kindOf({ name, bytes }: DocumentFile): CommentFile['kind'] {
  if (/\.pdf$/i.test(name)) return 'pdf';
  return /\.fdf$/i.test(name) || latin1(bytes.subarray(0, 16)).includes('%FDF-') ? 'fdf' : 'xfdf';
}

const kindsText = ({ ignoredKinds }: ImportedComments) => [...new Set(ignoredKinds)].join(', ');

function fileText(found: ImportedComments, { added, completed, known }: Addition) {
  const { outside = 0 } = found;
  const reasons = [
    outside > 0 && t('{outside} sur des pages absentes ici', { outside }),
    kindsText(found),
    found.isIncomplete && t('fichier incomplet'),
    known > 0 && t('{known} déjà présent(s)', { known }),
  ].filter(Boolean);
  const ignored = found.ignored + known;
  const x = reasons.length > 0 ? ` (${reasons.join(', ')})` : '';
  const rest = [
    completed > 0 && t(', {completed} {completed|complété|complétés}', { completed }),
    ignored > 0 && t(', {ignored} ignoré(s){x}', { ignored, x }),
  ];
  return t('{imported} commentaire(s) importé(s){x}.', { imported: added, x: rest.filter(Boolean).join('') });
}

function versionText({ name }: DocumentFile, found: ImportedComments, { added, completed, known }: Addition) {
  const { outside = 0 } = found;
  const kinds = kindsText(found);
  const rest = [
    completed > 0 && t(' ; {completed} {completed|complété|complétés}', { completed }),
    outside > 0 && t(' ; {outside} sur des pages absentes ici, ignoré(s)', { outside }),
    known > 0 && t(' ; {known} déjà présent(s), ignoré(s)', { known }),
    kinds && t(' ; non repris : {kinds}', { kinds }),
    found.isIncomplete && t(' ; fichier endommagé : des commentaires peuvent manquer'),
  ];
  return t('{imported} commentaire(s) repris de « {name} » (même page, même place){x}.', {
    imported: added,
    name,
    x: rest.filter(Boolean).join(''),
  });
}
