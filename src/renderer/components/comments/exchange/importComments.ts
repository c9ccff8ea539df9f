/*
 * Brings comments from picked files into the open document. Each file is first read completely, in
 * a worker, then its stamps are drawn, its comments laid on this document's sheets and its marks
 * sent after their words. Only when all files are ready are they merged, one after another, and
 * put into the document by a single update. The counts collected on the way make up the sentence
 * at the end.
 */
import { type Addition, addImported } from '../../../../core/comments/exchange/addImported';
import type { ImportedComments } from '../../../../core/comments/exchange/importedComments';
import { comeFromOtherFormat, laidAsHere } from '../../../../core/comments/exchange/laidAsHere';
import { binariesOf } from '../../../../core/comments/file/binariesOf';
import type { PageRef } from '../../../../core/document/pageRef';
import { latin1 } from '../../../../core/pdf/strings';
import { t } from '../../../i18n';
import { type DocumentFile, sheetIn, sizeIn } from '../../../pdf/opening/source';
import { allCommentsRead } from '../../../state/comments/allCommentsRead';
import { binaries, endHiding, isByAnother, mayComment } from '../../../state/comments/comments';
import { documentState } from '../../../state/document/document';
import { setNotice, setStatus } from '../../../state/frame/status';
import type { ActionWindow, AppWindow } from '../../../window/appWindow';
import { pick } from '../../../window/pick';
import { readable } from '../../files/incoming/takeable';
import { notOpened } from '../../files/opening/notOpened';
import type { CommentFile, Held } from './commentFiles';
import { drawStamps } from './drawStamps';
import { followWords } from './followWords';
import { IMPORT_FILTERS } from './formats';
import { withCommentFiles } from './inWorker';

/** Takes over the comments of files that hold nothing else, or of other versions of the document, in one step. */
export async function importComments(app: AppWindow) {
  if (!mayComment(app)) return;
  const filters = IMPORT_FILTERS.map(({ name, extensions }) => ({ name: t(name), extensions }));
  const files = await pick(app).files(t('Commentaires à importer'), filters, true);
  if (files.length) await app.run(t('import des commentaires'), app => importFrom(app, files));
}

interface ReadFile {
  file: DocumentFile;
  found: ImportedComments;
  held: Held;
  followed: Awaited<ReturnType<typeof followWords>>;
  isOtherFormat: boolean;
}

async function importFrom(app: ActionWindow, picked: readonly DocumentFile[]) {
  // Comments already there are recognised by comparison, so those not read yet would come in
  // twice.
  await allCommentsRead(app);
  const read: ReadFile[] = [];
  for (const file of picked) {
    const next = await readFile(app, file);
    // Giving up one password ends the whole import. Nothing has been changed by then, so the files
    // read before leave no trace among the pages.
    if (!next) return;
    read.push(next);
  }

  // Last chance to stop. Nothing is awaited from here to the update, so the pages fetched below
  // are still the current ones when they are replaced.
  app.signal.throwIfAborted();
  const viewOf = (page: PageRef) => sizeIn(app.doc.source(page.sourceId), page)?.view;
  let { pages } = app.get(documentState);
  const counts = { added: 0, completed: 0, known: 0 };
  // Each file is merged into the result of the one before, so a comment that two copies share
  // meets itself there.
  for (const { found, followed } of read) {
    const addition = addImported(pages, found, viewOf, followed.moved);
    pages = addition.pages;
    counts.added += addition.added;
    counts.completed += addition.completed;
    counts.known += addition.known;
  }
  const named = binariesOf(pages);
  // Pictures and files of comments that were not taken are left out. The others are stored before
  // the update, so that no page names one that isn't there yet.
  for (const { held } of read) for (const [id, bytes] of held) if (named.has(id)) binaries.put(id, bytes);
  app.doc.update(() => pages);
  if (counts.added) endHiding(app);

  // A single PDF gets the sentence for another version; several files, or a file of comments, get
  // the general one.
  const [only, ...others] = read;
  const found = foundInAll(read);
  const text =
    only && !others.length && kindOf(only.file) === 'pdf'
      ? versionText(only.file, found, counts)
      : fileText(found, counts);
  // In a shared review, each speaks for his own comments alone.
  const isKeptHere =
    !!app.get(documentState).extras.review &&
    counts.added + counts.completed > 0 &&
    read.some(({ found }) => [...found.byPage.values()].flat().some(comment => isByAnother(app, comment)));
  // Taken after the merge: a mark that found no place on the pages is counted neither as moved nor
  // as astray.
  const present = new Set(pages.flatMap(({ annotations }) => annotations.map(({ id }) => id)));
  const countOf = (idsIn: (file: ReadFile) => Iterable<string>) =>
    read.flatMap(file => Array.from(idsIn(file))).filter(id => present.has(id)).length;
  const moved = countOf(({ followed }) => followed.moved.keys());
  const astray = countOf(({ followed }) => followed.astray);
  const isOtherFormat = counts.added > 0 && read.some(file => file.isOtherFormat);
  const rest = [
    isOtherFormat && t('Page d’un autre format : vérifiez la place des commentaires.'),
    moved && t('{moved} {moved|a suivi son texte|ont suivi leur texte} ailleurs sur la page.', { moved }),
    astray &&
      t('{astray} {astray|ne retrouve pas ses mots|ne retrouvent pas leurs mots} : vérifiez {astray|sa|leur} place.', {
        astray,
      }),
    isKeptHere &&
      t('Les autres participants de la relecture partagée ne les reçoivent pas : envoyez-leur aussi ce fichier.'),
  ].filter(Boolean);
  // A notice is used when something needs checking or was left out. Known comments or moved marks
  // alone stay in the plain status.
  (isOtherFormat || astray || isKeptHere || found.ignored || found.isIncomplete ? setNotice : setStatus)(
    app,
    [text, ...rest].join(' '),
  );
}

/**
 * `outside` explains a part of `ignored` and is not added to it: one note without a page and one
 * stamp give 2 ignored, 1 outside.
 */
const foundInAll = (read: readonly ReadFile[]) => ({
  ignored: read.reduce((sum, { found }) => sum + found.ignored, 0),
  outside: read.reduce((sum, { found: { outside = 0 } }) => sum + outside, 0),
  ignoredKinds: read.flatMap(({ found: { ignoredKinds = [] } }) => ignoredKinds),
  isIncomplete: read.some(({ found }) => found.isIncomplete),
});

type Found = ReturnType<typeof foundInAll>;
type Counts = Omit<Addition, 'pages'>;

/** Nothing when the user gives up its password. */
async function readFile(app: ActionWindow, picked: DocumentFile): Promise<ReadFile | undefined> {
  const kind = kindOf(picked);
  const file = kind === 'pdf' ? await readable(app, picked) : picked;
  if (!file) return undefined;
  const { bytes, password } = file;
  const { pages } = app.get(documentState);
  const read = await withCommentFiles(
    call =>
      call('read', { kind, bytes, password }, pages.length).catch(error => {
        // The error is told which file it concerns by its index, here 0 in a list of just this
        // file.
        throw kind === 'pdf' ? notOpened(Object.assign(error, { fileIndex: 0 }), [file]) : error;
      }),
    app.signal,
  );
  const sheetAt = (index: number) => {
    const page = pages[index];
    return page && sheetIn(app.doc.source(page.sourceId), page);
  };
  // The order matters: words are looked for on this document's page, so the marks must already be
  // in its coordinates.
  const found = laidAsHere(await drawStamps(read.found), sheetAt);
  const isOtherFormat = comeFromOtherFormat(found, sheetAt);
  return { file, found, held: read.held, followed: await followWords(app, found), isOtherFormat };
}

/**
 * A PDF is known by its name alone, an FDF also by its first 16 bytes. Everything else counts as
 * XFDF, and its reader refuses what makes no sense.
 */
function kindOf({ name, bytes }: DocumentFile): CommentFile['kind'] {
  if (/\.pdf$/i.test(name)) return 'pdf';
  return /\.fdf$/i.test(name) || latin1(bytes.subarray(0, 16)).includes('%FDF-') ? 'fdf' : 'xfdf';
}

const kindsText = ({ ignoredKinds }: Found) => [...new Set(ignoredKinds)].join(', ');

function fileText(found: Found, { added, completed, known }: Counts) {
  const { outside } = found;
  const reasons = [
    outside > 0 && t('{outside} sur des pages absentes ici', { outside }),
    kindsText(found),
    found.isIncomplete && t('fichier incomplet'),
    known > 0 && t('{known} déjà présent(s)', { known }),
  ].filter(Boolean);
  // Known comments count as ignored in this sentence: 1 outside and 2 known give « 3 ignoré(s) »,
  // with both reasons in brackets.
  const ignored = found.ignored + known;
  const x = reasons.length > 0 ? ` (${reasons.join(', ')})` : '';
  const rest = [
    completed > 0 && t(', {completed} {completed|complété|complétés}', { completed }),
    ignored > 0 && t(', {ignored} ignoré(s){x}', { ignored, x }),
  ];
  return t('{imported} commentaire(s) importé(s){x}.', { imported: added, x: rest.filter(Boolean).join('') });
}

/**
 * Unlike `fileText`, gives no total of what was ignored: each reason follows with its own number,
 * and the kinds by name only.
 */
function versionText({ name }: DocumentFile, found: Found, { added, completed, known }: Counts) {
  const { outside } = found;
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
