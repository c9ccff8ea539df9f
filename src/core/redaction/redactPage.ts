import { drawnBy, pruneResources } from '../content/resources';
import type { PageRef } from '../document/pageRef';
import { t } from '../i18n';
import { ensureDict, setEntry } from '../pdf/objects';
import { pageRotation } from '../pdf/pageBoxes';
import type { PDFPage, PDFRef } from '../pdf/pdflib';
import { pictureAlone } from '../pictures/pictureAlone';
import type { LostContent } from '../structure/tagChanges';
import { fontsIn } from '../systemFonts/drawPiece';
import type { FontsFor } from '../systemFonts/fontsFor';
import type { PageText, ShownItem } from '../text/pageText';
import { salvagePageText } from '../text/readPageText';
import { textUnderZones } from '../text/rewriting/glyphsUnder';
import { setPageContent } from '../text/rewriting/rewriteContent';
import { adoptLayer } from './adoptLayer';
import { contentWithout, type NewContent } from './contentWithout';
import { coverOperators } from './covers';
import type { Pictures } from './pictures';
import { redactedAreas } from './redactedAreas';
import { redactedLetters } from './redactedLetters';
import type { RedactionStyle } from './zones';

export interface RedactionTools {
  style: RedactionStyle;
  fontsFor: FontsFor;
  pictures?: Pictures | undefined;
  /** Hears which letters of the page go. */
  onRemoved(text: PageText, letters: ReadonlySet<ShownItem>): void;
  /** Hears why a page's content became a picture. */
  onRefusal(reason: unknown): void;
}

export interface RedactedContent {
  lost: LostContent;
  /** What the page drew and draws no more. Other pages may list it among their resources without drawing it. */
  undrawn: PDFRef[];
  /** Kept when its new content is packed, which may go on while other pages are redacted. */
  packed: Promise<void>;
}

/**
 * Takes out of a page what it draws under its zones, and covers them. Where that can't be done safely, a picture takes
 * the place of the page's content. What lies on the page, and beside it, is for `redactBeside`.
 */
export async function redactPage(page: PDFPage, record: PageRef, tools: RedactionTools): Promise<RedactedContent> {
  const drawn = drawnBy(page);
  adoptLayer(page);
  const areas = { ...record, redactions: redactedAreas(page, record.redactions) };
  const { content, depth, lost } =
    (await checkedContent(page, areas, tools)) ?? (await asPicture(page, record, tools.pictures));
  const stillDrawn = new Set(drawnBy(page));

  const fonts = fontsIn(ensureDict(page.node, 'Resources'), tools.fontsFor);
  const packed = setPageContent(page, content, depth, coverOperators(record, tools.style, fonts, pageRotation(page)));
  return { lost, undrawn: drawn.filter(ref => !stillDrawn.has(ref)), packed };
}

async function checkedContent(page: PDFPage, record: PageRef, tools: RedactionTools) {
  const rewritten = await withoutHidden(page, record, tools);
  if (!rewritten) return undefined;
  // It is packed only once it is complete.
  setEntry(page.node, 'Contents', page.doc.context.stream(rewritten.content));
  pruneResources([page]);
  const left = textUnderZones(page, record.redactions);
  return left ? void tools.onRefusal(`${left} lettre(s) encore sous les zones`) : rewritten;
}

/** Nothing when not all of the page can be read, or taken out of it. */
async function withoutHidden(
  page: PDFPage,
  { redactions: zones, textEdits, objects }: PageRef,
  { pictures, onRemoved, onRefusal }: RedactionTools,
): Promise<NewContent | undefined> {
  // The fonts of corrected and added text are not there yet, since more letters may come to them.
  if (textEdits.length + objects.length) await page.doc.flush();
  const text = salvagePageText(page);
  const letters = redactedLetters(text, page, zones);
  onRemoved(text, letters);
  if (text.doubts.size) return void onRefusal(`texte incertain (${[...text.doubts].join(', ')})`);
  return contentWithout(letters, { page, text, zones, pictures, onRefusal });
}

async function asPicture(page: PDFPage, record: PageRef, pictures: Pictures | undefined): Promise<NewContent> {
  const picture = await pictures?.page(record, record.redactions);
  if (!picture) throw new Error(t('Caviardage impossible sur cette page.'));
  return { content: await pictureAlone(page, picture), depth: 0, lost: 'all', hasLost: true };
}
