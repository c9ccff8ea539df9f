import { t } from '../../i18n';
import { DestResolver, destOf } from '../../links/destinations';
import { dictAt, pdfName, textAt } from '../../pdf/objects';
import type { PDFDict, PDFDocument, PDFObject } from '../../pdf/pdflib';
import { hexText } from '../../pdf/textString';

const CONTENTS = pdfName('Contents');
/** Beside a /Contents that is ours, and the same object: such a text is written anew at each save, since pages move. */
const OWN_CONTENTS = pdfName('OPdfContents');

/** Where a link leads, for those who can't see what it lies on. */
export const linkDescription = (doc: PDFDocument, link: PDFDict) => described(aimOf(link, new DestResolver(doc)));

/** An address, or the index of a page. */
const aimOf = (link: PDFDict, resolver: DestResolver) =>
  textAt(dictAt(link, 'A'), 'URI') || resolver.pageIndexOf(destOf(link));

function described(aim: string | number | undefined): string {
  if (aim === undefined) return t('Lien');
  return typeof aim === 'string'
    ? t('Lien vers {decodeText}', { decodeText: aim })
    : t('Lien vers la page {x}', { x: aim + 1 });
}

/** What a link says of itself. One that says nothing is given its description; those to one place share it. */
export function linkTexts(doc: PDFDocument): (link: PDFDict) => PDFObject {
  const resolver = new DestResolver(doc);
  const texts = new Map<string | number | undefined, PDFObject>();
  return link => {
    const said = link.get(CONTENTS);
    if (said && said !== link.get(OWN_CONTENTS) && textAt(link, 'Contents')?.trim()) return said;
    const aim = aimOf(link, resolver);
    const text = texts.get(aim) ?? doc.context.register(hexText(described(aim)));
    texts.set(aim, text);
    link.set(CONTENTS, text);
    link.set(OWN_CONTENTS, text);
    return text;
  };
}
