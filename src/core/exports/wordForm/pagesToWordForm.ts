import { t } from '../../i18n';
import { twips } from '../../officePackages/officeUnits';
import { SHAPE_NAMESPACES, WordPackage } from '../../officePackages/wordPackage';
import { fieldXml } from './fieldXml';
import { fontTableXml } from './fontTableXml';
import { pictureXml } from './pictureXml';
import { textXml } from './textXml';
import type { WordFormPage } from './wordFormPage';

/** As text boxes, ticks came after the first version of the format. */
const NAMESPACES = `${SHAPE_NAMESPACES} xmlns:w14="http://schemas.microsoft.com/office/word/2010/wordml" mc:Ignorable="w14"`;

/** A Word file whose pages look as they do here: texts and fields in frames, over movable pictures and a background. */
export function pagesToWordForm(pages: readonly WordFormPage[], title = ''): Uint8Array {
  const file = new WordPackage();
  file.addPart('fontTable', fontTableXml(pages));
  const relate = (picture: Uint8Array) => file.addPicture(picture).relation;

  let id = 0;
  const body = pages.map(({ width, height, background, images, texts, fields }, index) => {
    const page = { left: 0, top: 0, width, height };
    const ground = { name: t('Fond de page'), description: t('Page du PDF sans son texte'), isLocked: true };
    const floating = [
      background && pictureXml(page, ++id, relate(background), ground),
      ...images.map(({ rect: [left, bottom, right, top], name, data }, rank) => {
        const place = { left, top: height - top, width: right - left, height: top - bottom };
        const names = { name: name || `Image ${rank + 1}`, description: t('Image du PDF') };
        return pictureXml(place, ++id, relate(data), names);
      }),
      ...texts.map(text => textXml(text, height, ++id)),
      ...fields.map(field => fieldXml(field, height, ++id)),
    ];
    const section =
      `<w:sectPr><w:pgSz w:w="${twips(width)}" w:h="${twips(height)}"${width > height ? ' w:orient="landscape"' : ''}/>` +
      '<w:pgMar w:top="0" w:right="0" w:bottom="0" w:left="0" w:header="0" w:footer="0" w:gutter="0"/></w:sectPr>';
    const isLast = index === pages.length - 1;
    // A section ends with the paragraph that says how it is; the last one with the document.
    return (
      `<w:p><w:pPr><w:spacing w:before="0" w:after="0" w:line="20" w:lineRule="exact"/>${isLast ? '' : section}</w:pPr>` +
      `${floating.filter(Boolean).join('')}</w:p>${isLast ? section : ''}`
    );
  });

  return file.toFile(title, body.join('') || '<w:p/>', NAMESPACES);
}
