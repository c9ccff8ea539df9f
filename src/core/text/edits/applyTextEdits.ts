import { isolateResources } from '../../content/resources';
import { visibleBox } from '../../pdf/pageBoxes';
import type { PDFDocument, PDFPage } from '../../pdf/pdflib';
import type { RewrittenTag } from '../../structure/tagChanges';
import { lettersOf, withCopies } from '../lettersOf';
import type { PageText, TextFragment } from '../pageText';
import { readPageText } from '../readPageText';
import { removeLetters } from '../rewriting/removeLetters';
import { type Replacements, replaceOperation, rewriteContent, setPageContent } from '../rewriting/rewriteContent';
import { isScanEdit } from '../scans/erasedAreas';
import { planScan, type ScanPlan, writeScans } from '../scans/writeScans';
import { editedLines } from './letters/blockOfRuns';
import { documentFonts } from './letters/documentFonts';
import { ownFonts } from './letters/ownFonts';
import { type BlockPlan, planBlock } from './planBlock';
import type { TextEdit } from './textEdit';
import { contentPlaces, writeAt } from './writing/contentPlaces';
import { movedBoxes } from './writing/movedBoxes';
import { pageWriter } from './writing/pageWriter';
import { piecesOf, standingMarks, writePieces } from './writing/pieces';
import { readSettings } from './writing/readSettings';
import { createRetagger, followersOf, rewordedRuns } from './writing/writtenTags';

/**
 * Writes the edits into a page of the document, and says how many no longer apply to it. `tags` gets what has become of
 * tagged text, for the document's structure; without it, the new text has no tags. `read` is a reading of the page as it is,
 * `replaced` gets what takes the place of which operations, and `planned` what is done to each paragraph.
 */
export async function applyTextEdits(
  out: PDFDocument,
  page: PDFPage,
  edits: readonly TextEdit[],
  tags?: RewrittenTag[],
  read?: PageText,
  replaced: Replacements = new Map(),
  planned: BlockPlan[] = [],
): Promise<number> {
  if (edits.length === 0) return 0;
  const text = read ?? readPageText(page);
  const newFonts = documentFonts(out);
  const around = { text, fonts: ownFonts(text), newFonts, pageBox: visibleBox(page) };
  const plans: BlockPlan[] = [];
  const scans: ScanPlan[] = [];
  for (const edit of edits) {
    const lines = isScanEdit(edit) ? null : editedLines(text, edit);
    if (isScanEdit(edit)) scans.push(await planScan(edit, text, newFonts));
    else if (lines) plans.push(await planBlock(lines, edit, around));
  }
  planned.push(...plans);
  const gone = new Set(plans.flatMap(plan => plan.gone));
  const failed = edits.length - plans.length - scans.length;
  if (gone.size === 0 && scans.length === 0) return failed;

  const settingOf = readSettings(text, tags ? text.allRuns : withCopies(gone));
  /** What is written anew, with the text whose place it takes. */
  const parts = plans.map(plan => ({ runs: plan.gone, pieces: piecesOf(plan) }));
  const tagger = tags && createRetagger(page);
  if (tagger) {
    const leave = (run: TextFragment, isSame: boolean) => tagger.leave(settingOf(run).tag ?? { name: '' }, isSame);
    const reworded = new Set(plans.flatMap(plan => [...rewordedRuns(plan)]));
    for (const run of new Set([...gone, ...reworded])) leave(run, !reworded.has(run));
    for (const run of scans.flatMap(({ runs }) => runs)) leave(run, false);
    const rewritten = new Set(plans.flatMap(plan => (plan.edit.text ? plan.gone : [])));
    for (const run of followersOf(text, rewritten, gone, settingOf)) {
      gone.add(run);
      leave(run, true);
      parts.push({ runs: [run], pieces: [{ after: run, marks: standingMarks(run, [0, 0]) }] });
    }
  }

  await newFonts.ready();
  const order = new Map(text.runs.map((run, index) => [run, index]));
  const rankOf = ({ pieces: [first] }: (typeof parts)[number]) => (first ? (order.get(first.after) as number) : 0);
  const letters = [...lettersOf(text, gone), ...scans.flatMap(scan => [...scan.gone])];
  for (const { stream, op } of plans.flatMap(plan => plan.erased)) replaceOperation(replaced, { id: stream }, op, 'n');
  removeLetters(text, new Set(letters), replaced);
  for (const [op, box] of movedBoxes(plans)) replaceOperation(replaced, { id: '' }, op, box);

  // In the order in which they are read.
  parts.sort((a, b) => rankOf(a) - rankOf(b));
  const places = contentPlaces(text, parts, around.pageBox);
  if (places.some(Boolean)) {
    isolateResources(page);
    const writer = pageWriter(page, text, newFonts, tagger?.retag);
    for (const [index, { pieces }] of parts.entries()) {
      const place = places[index];
      if (place && pieces.length) writeAt(place, writePieces(pieces, settingOf, writer), writer, replaced);
    }
  }
  const onTop = parts.filter((_, index) => !places[index]).flatMap(({ pieces }) => pieces);

  const content = rewriteContent(page, text, replaced);
  const writer = pageWriter(page, text, newFonts, tagger?.retag);
  const written = [
    scans.length && writeScans(page, scans, writer, run => settingOf(run).tag),
    writePieces(onTop, settingOf, writer),
  ];
  await setPageContent(page, content, text.depth, written.filter(Boolean).join('\n'));
  if (tagger) tags.push(...tagger.finish());
  return failed;
}
