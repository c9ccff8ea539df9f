import { packList } from '../../shared/packedList';
import { disownStructure } from '../accessibility/storedAccessibility';
import { applyTagEdit } from '../accessibility/tags/applyTagEdit';
import { readTagTree } from '../accessibility/tags/readTagTree';
import { listTree } from '../accessibility/tags/tagQuestion';
import { storedAttachments } from '../attachments/readAttachments';
import { hiddenLayerNames } from '../cleaning/removeHiddenLayers';
import { refsFrom } from '../pdf/cleanup';
import type { PDFRef } from '../pdf/pdflib';
import { dropUndrawn } from '../redaction/dropUndrawn';
import { forgetLetters } from '../redaction/fonts/forgetLetters';
import { placeEmbeddedIndex } from '../search/placeEmbeddedIndex';
import { modificationStamp, writeEmbeddedIndex } from '../search/storedIndex';
import { finishStructure } from '../structure/finishStructure';
import { isTagged as hasTags } from '../structure/mergeStructure';
import type { TextEdit } from '../text/edits/textEdit';
import { type Build, copiesOf, type DocumentStage } from './build';
import {
  archived,
  coloured,
  embeddedFonts,
  fitted,
  forgottenEditing,
  grayed,
  reduced,
  sanitized,
  silenced,
} from './copyStages';
import { tagged } from './tagged';

/** What is done to the finished document before it is written, in this order. It has all by now that it is to have. */
export const FINISHING_STAGES: readonly DocumentStage[] = [
  ({ out, losses }) => dropUndrawn(out, losses.drawings),
  forgetRemovedLetters,
  // Before the tags: they repeat what the document says.
  sanitized,
  embeddedFonts,
  tagged,
  changeTags,
  forgottenEditing,
  silenced,
  declaredAccessible,
  reduced,
  grayed,
  coloured,
  archived,
  fitted,
  // After all that could still take something out: it repeats what the file says.
  embeddedIndex,
  noteHiddenLayers,
  toldScans,
  toldInvoice,
];

async function forgetRemovedLetters({ out, losses: { letters }, step }: Build) {
  if (letters.size === 0) return;
  // A font of new text that is written again later would have all its letters again.
  await out.flush();
  forgetLetters(out, letters, reason => step(`lettres gardées par une police : ${reason}`));
}

/** Another page may still draw a picture as it was. */
function toldScans({ out, losses: { scans }, result }: Build) {
  if (scans.size === 0) return;
  const reached = refsFrom(out.context, [out.catalog]);
  const keeps = (pictures: readonly PDFRef[] | 'kept') => pictures === 'kept' || pictures.some(ref => reached.has(ref));
  result.correctedScansKept = [...scans.values()].filter(keeps).length;
}

/** Programs that receive it read the data, and not the pages. */
function toldInvoice({ out, pages, result }: Build) {
  const isChanged = pages.some(({ record }) => record.textEdits.some(hasOtherWords));
  if (isChanged && storedAttachments(out).some(({ name }) => INVOICE_DATA.test(name))) result.hasOldInvoiceData = true;
}

/** The names that the data of such invoices have by their standards. */
const INVOICE_DATA = /^(?:factur-x|zugferd-invoice|xrechnung)\.xml$/i;

const hasOtherWords = ({ original, text }: TextEdit) => original.replace(/\s+/g, '') !== text.replace(/\s+/g, '');

/** Tags that were made anew at each save stay as they are from then on. */
async function changeTags({ out, options: { tagEdit }, result, step }: Build) {
  if (!tagEdit) return;
  step('modification des balises');
  // The fonts of new text are not there yet.
  await out.flush();
  // Paths lead through the tree as the panel has read it.
  finishStructure(out);
  const done = await applyTagEdit(out, tagEdit);
  finishStructure(out);
  disownStructure(out);
  result.tagEdit = { ...done, tree: packList(listTree(readTagTree(out))) };
}

/** Declares PDF/UA, where that is true. A copy for PDF/A-1 takes it out again. */
async function declaredAccessible(build: Build) {
  const { out, extras, options, result, step } = build;
  const isWhole = extras.tagging ? result.untaggedPages === 0 : copiesOf(build).every(hasTags);
  if (!extras.pdfua || !isWhole || options.isPrint) return;
  step('déclaration PDF/UA');
  // The fonts of new text are not there yet.
  await out.flush();
  const { declareAccessible } = await import('../standards/metadata/declareAccessible');
  result.isUndeclared = !(await declareAccessible(out));
  if (!result.isUndeclared || !options.namesFaults) return;
  const { checkAccessibility } = await import('../checker/checkAccessibility');
  result.accessibilityFaults = checkAccessibility(out).flatMap(({ status, label }) => (status === 'fail' ? label : []));
}

function noteHiddenLayers({ out, result }: Build) {
  const names = hiddenLayerNames(out);
  if (names.length) result.hiddenLayers = names;
}

/** A flattened copy is made to be handed out, and nothing comes into one that keeps to a standard. */
async function embeddedIndex({ out, pages, extras: { embeddedIndex: index }, options, step }: Build) {
  const { pdfa, standard, flatten, isPrint, sanitize } = options;
  if (!index || pdfa || standard || flatten || isPrint || sanitize?.searchIndex) return;
  step('index incorporé');
  // The fonts of new text are not there yet.
  await out.flush();
  const ids = pages.map(({ record }) => record.id);
  writeEmbeddedIndex(out, placeEmbeddedIndex(out, index, ids), index.created, modificationStamp(out));
}
