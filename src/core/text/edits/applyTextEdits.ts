import { addResource } from '../../content/resources';
import { visibleBox } from '../../pages/pageBoxes';
import { ensureDict, setEntry } from '../../pdf/objects';
import type { PDFDocument, PDFPage } from '../../pdf/pdflib';
import type { PageText, ShownItem } from '../pageText';
import { readPageText } from '../readPageText';
import { rewriteWithout } from '../removeLetters';
import { setPageContent } from '../rewriteContent';
import { editedLines } from './blockOfRuns';
import { type DocumentFonts, documentFonts } from './documentFonts';
import { pageFonts } from './fonts';
import { type BlockPlan, planBlock } from './planBlock';
import type { TextEdit } from './textEdit';
import { writeBlock } from './writeBlock';
import type { FontWriter } from './writeMarks';

/** Writes the edits into a page of the document, and says how many no longer apply to it. */
export async function applyTextEdits(out: PDFDocument, page: PDFPage, edits: readonly TextEdit[]): Promise<number> {
  if (edits.length === 0) return 0;
  const text = readPageText(page);
  const newFonts = documentFonts(out);
  const around = { text, fonts: pageFonts(text), newFonts, pageBox: visibleBox(page) };
  const plans: BlockPlan[] = [];
  for (const edit of edits) {
    const lines = editedLines(text, edit);
    if (lines) plans.push(await planBlock(lines, edit, around));
  }

  const gone = lettersOf(text, plans);
  if (gone.size || plans.some(plan => plan.composed.length)) {
    await newFonts.ready();
    const content = rewriteWithout(page, text, gone);
    const writer = fontWriter(page, text, newFonts);
    setPageContent(page, content, text.depth, plans.map(plan => writeBlock(plan, writer)).join('\n'));
  }
  return edits.length - plans.length;
}

function lettersOf({ streams }: PageText, plans: readonly BlockPlan[]): Set<ShownItem> {
  const keys = new Set(plans.flatMap(({ gone }) => gone.flatMap(run => [run, ...run.shadows])).map(run => run.key));
  const letters = new Set<ShownItem>();
  for (const { opText } of streams.values()) {
    for (const { items } of opText.values())
      for (const item of items) if (typeof item !== 'number' && keys.has(item.run)) letters.add(item);
  }
  return letters;
}

/** Enters each new font in the resources of the page, which are its own by now. */
function fontWriter(page: PDFPage, { fontAliases }: PageText, newFonts: DocumentFonts): FontWriter {
  const resources = ensureDict(page.node, 'Resources');
  const names = new Map<unknown, string>();
  return {
    nameOf(font) {
      if ('key' in font) {
        const entry = fontAliases.get(font.key);
        if (entry) setEntry(ensureDict(resources, 'Font'), font.key, entry);
        return font.key;
      }
      const [key, prefix] = 'face' in font ? [font.face, 'OPdfS'] : [font.standard, 'OPdfT'];
      const name = names.get(key) ?? addResource(resources, 'Font', newFonts.embed(font).ref, prefix);
      names.set(key, name);
      return name;
    },
    encode: (font, shown) => ('key' in font ? '' : newFonts.embed(font).encodeText(shown).toString()),
  };
}
