import type { PDFDict } from '../pdf/pdflib';
import { drawingsOf } from '../standards/inspection/drawings';
import type { Inspection } from '../standards/inspection/inspection';
import type { Mark } from '../standards/inspection/markUses';

/** The numbers of pages, from 1. */
export interface PageTextSummary {
  /** Scans whose text was not recognised. */
  imageOnly: number[];
  /** With text that no tag holds, though the document has tags. */
  untaggedText: number[];
}

/** What a page or a form shows, with the forms in it. */
interface Shown {
  text: boolean;
  image: boolean;
  unmarkedText: boolean;
}

/** Of no tag, and no decoration either. */
const isOutside = (mark: Mark | undefined): boolean =>
  !mark || (!mark.isArtifact && mark.mcid === undefined && isOutside(mark.outer));

export function readPages(seen: Inspection, isTagged: boolean): PageTextSummary {
  const { contents } = seen.once(drawingsOf).marks;
  const known = new Map<PDFDict, Shown>();

  function shownBy(holder: PDFDict): Shown {
    const before = known.get(holder);
    if (before) return before;
    const shown = { text: false, image: false, unmarkedText: false };
    // A form may draw itself.
    known.set(holder, shown);
    const content = contents.get(holder);
    if (!content) return shown;
    shown.text = content.aroundText.size > 0;
    shown.image = content.hasImage;
    shown.unmarkedText = [...content.aroundText].some(isOutside);
    for (const { form, mark } of content.forms) {
      const inner = shownBy(form);
      shown.image ||= inner.image;
      shown.text ||= inner.text;
      shown.unmarkedText ||= isOutside(mark) && inner.unmarkedText;
    }
    return shown;
  }

  const pages = seen.doc.getPages().map((page, index) => ({ number: index + 1, ...shownBy(page.node) }));
  const numbers = (isMeant: (page: (typeof pages)[number]) => boolean) =>
    pages.filter(isMeant).map(({ number }) => number);
  return {
    imageOnly: numbers(({ text, image }) => image && !text),
    untaggedText: isTagged ? numbers(({ unmarkedText }) => unmarkedText) : [],
  };
}
