/*
 * Reads what the file says of an object and puts it into sentences for the properties dialog.
 * Reading reports through a callback in up to two steps, the image details first and the
 * accessibility tag after, because finding the tag can take the whole document. The describing
 * functions accept facts that are still incomplete and leave out what isn't known yet.
 */
import { type ObjectTag, objectTag } from '../../../../core/accessibility/tags/objectTag';
import { editedBBox } from '../../../../core/pageObjects/editGeometry';
import type { ImageDetails } from '../../../../core/pageObjects/imageDetails';
import type { ObjectEdit } from '../../../../core/pageObjects/objectEdit';
import type { PageObject } from '../../../../core/pageObjects/pageObject';
import { withPauses } from '../../../../core/pdf/steps';
import { t } from '../../../i18n';
import { createPauses } from '../../../pdf/drawing/inTurn';
import { askReader } from '../../../pdf/editing/askReader';
import { type DocumentSource, editableDoc } from '../../../pdf/opening/source';
import { formatMeasure } from '../../../state/viewer/viewAids';

/** What the file says of an object. */
export interface ObjectFacts {
  /**
   * Absent while still being read, and so is the tag. 'none' is an answer: there is no tag.
   */
  details?: ImageDetails | null;
  tag?: ObjectTag | 'artifact' | 'none';
}

/** Tells each fact as soon as it is known. */
export async function readFacts(
  source: DocumentSource,
  pageIndex: number,
  object: PageObject,
  tell: (facts: ObjectFacts) => void,
) {
  const { details, mark } = await askReader(source, pageIndex, (ask, page) => ask('objectFacts', page, object));
  tell({ details });
  // Only a number leads to a tag that has to be looked up in the document. Any other mark is
  // itself the answer, and a missing one means 'none'. The details are repeated in each call
  // because the receiver replaces its facts as a whole.
  if (typeof mark !== 'number') return tell({ details, tag: mark ?? 'none' });
  const doc = await editableDoc(source);
  // Run with pauses, so that a long search doesn't hold up the window.
  const tag = await withPauses(objectTag(doc, doc.getPage(pageIndex), mark), createPauses());
  tell({ details, tag: tag ?? 'none' });
}

/**
 * Names for filters whose own name says little. Others just lose their ending: LZWDecode is shown
 * as LZW.
 */
const FILTERS: Readonly<Record<string, string>> = { DCTDecode: 'JPEG', FlateDecode: 'Flate' };

export function describeImage({ kind, name, bbox }: PageObject, { scale = 1 }: ObjectEdit, { details }: ObjectFacts) {
  const what = {
    form: t('Dessin (objet regroupé)'),
    inline: t('Image incorporée au contenu de la page'),
    image: t('Image « {name} »', { name }),
  }[kind];
  // With no details, all of these are undefined and drop out of the line, which then only says
  // what kind of object it is.
  const { pixelWidth, pixelHeight, colorSpace, bitsPerComponent, filter } = details ?? {};
  // In inches, at 72 points each, as scaled by the edit. A box 144 points wide at scale 0.5 gives
  // 1 inch, so 300 pixels across make 300 dpi. An empty box gives no resolution rather than an
  // infinite one.
  const width = ((bbox[2] - bbox[0]) * scale) / 72;
  const dpi = pixelWidth && width > 0 && Math.round(pixelWidth / width);
  return [
    what,
    pixelWidth && pixelHeight && `${pixelWidth} × ${pixelHeight} px`,
    dpi && t('{dpi} ppp', { dpi }),
    colorSpace?.replace(/^Device/, ''),
    bitsPerComponent && t('{n} bits', { n: bitsPerComponent }),
    filter && (FILTERS[filter] ?? filter.replace(/Decode$/, '')),
  ]
    .filter(Boolean)
    .join(' — ');
}

export function describeSize({ bbox }: PageObject, edit: ObjectEdit) {
  const [x1, y1, x2, y2] = editedBBox(bbox, edit);
  return t('Taille sur la page : {size}.', { size: formatMeasure([x2 - x1, y2 - y1], 'pt') });
}

export function describeTag({ tag }: ObjectFacts, isTagged: boolean) {
  if (!tag) return undefined;
  if (tag === 'artifact') return t('Balise : artefact (ignoré par les lecteurs d’écran).');
  if (tag === 'none')
    return isTagged
      ? t('Balise : aucune (objet hors de la structure du document).')
      : t('Balise : aucune (document sans balises).');
  // The actual text steps in only where the alternative text is undefined; an empty one is kept,
  // and counts as having none.
  const { role, standard, alt = tag.actualText } = tag;
  if (alt) return t('Balise : <{role}> — texte de remplacement « {alt} ».', { role, alt });
  // A missing alternative is pointed out for figures only. The test is on the standard role, while
  // the text shows the tag's own, which may differ.
  return standard === 'Figure'
    ? t('Balise : <{role}> — sans texte de remplacement.', { role })
    : t('Balise : <{role}>.', { role });
}
