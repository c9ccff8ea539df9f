/*
 * Makes a PDF form of 300 fields on five pages, with scripts that format dates and numbers and add
 * up each page. `FIELDS` is the one plan of it: the PDF is drawn from it, and others can lay out
 * or type the same fields. Its places are those of the page as it is seen, and `drawField` alone
 * turns them into PDF coordinates.
 */
import { degrees, PDFDocument, type PDFFont, PDFHexString, PDFName, type PDFPage } from '@cantoo/pdf-lib';
import { material } from './material';

const PAGES = 5;
const FIELDS_ON_PAGE = 60;
const [SHORT, LONG] = [595, 842];
const MARGIN = 40;

type Kind = 'text' | 'date' | 'number' | 'sum' | 'choice' | 'box';
/** What a user writes into a field of this kind, key by key. */
export const KEYS: Record<Exclude<Kind, 'sum'>, readonly string[]> = {
  text: ['a', 'b'],
  date: [...'2/3/26'],
  number: ['4', '2'],
  choice: ['b', 'e'],
  box: [' '],
};
/**
 * Repeats six times on a page. The last place would be a box, but the sum takes it.
 */
const KINDS: readonly Kind[] = ['text', 'text', 'date', 'text', 'number', 'choice', 'text', 'number', 'text', 'box'];

/** Where a field lies on its page as it is seen, in points from its upper left corner. */
export interface LaidField {
  kind: Kind;
  name: string;
  page: number;
  place: { left: number; top: number; width: number; height: number };
}

/**
 * Counts from 0, so these are pages 1 and 3.
 */
export const isTurned = (page: number) => page % 2 === 1;
export const sizeOf = (page: number) => (isTurned(page) ? [LONG, SHORT] : [SHORT, LONG]) as [number, number];

/** 300 fields; the last one of each page is the sum of its numbers. */
export const FIELDS: readonly LaidField[] = Array.from({ length: PAGES * FIELDS_ON_PAGE }, (_, index) => {
  const [page, at] = [Math.floor(index / FIELDS_ON_PAGE), index % FIELDS_ON_PAGE];
  // Gives 15 rows on a turned page and 20 on an upright one, so that 60 fields fill both exactly.
  const columns = isTurned(page) ? 4 : 3;
  const [width, height] = sizeOf(page).map(length => length - 2 * MARGIN) as [number, number];
  // On page 0 a cell is 515 / 3 = 171.7 points wide and 762 / 20 = 38.1 high.
  const cell = { width: width / columns, height: height / (FIELDS_ON_PAGE / columns) };
  const kind = at === FIELDS_ON_PAGE - 1 ? 'sum' : (KINDS[at % KINDS.length] ?? 'text');
  // The 10 points above a field leave room for its label. Field 4 of page 0 is in the second
  // column and second row: left 40 + 171.7 = 211.7, top 40 + 38.1 + 10 = 88.1.
  const place = {
    left: MARGIN + (at % columns) * cell.width,
    top: MARGIN + Math.floor(at / columns) * cell.height + 10,
    width: kind === 'box' ? 16 : cell.width - 12,
    height: 16,
  };
  // Names count from 1, as in `number 1-5`. Page and place together make them unique, which a form
  // needs.
  return { kind, name: `${kind} ${page + 1}-${at + 1}`, page, place };
});

const FORMATS: Partial<Record<Kind, string>> = {
  date: 'AFDate_FormatEx("dd/mm/yyyy")',
  number: 'AFNumber_Format(2, 2, 0, 0, "", true)',
  sum: 'AFNumber_Format(2, 2, 0, 0, "", true)',
};

/** Five pages, of which two are turned. */
export const longForm = () =>
  material('long-form.pdf', async () => {
    const doc = await PDFDocument.create();
    const font = await doc.embedFont('Helvetica');
    // Turned pages have the same size as the others; only their rotation makes them wide.
    const pages = Array.from({ length: PAGES }, () => doc.addPage([SHORT, LONG]));
    for (const field of FIELDS) drawField(doc, pages[field.page] as PDFPage, font, field);
    const sums = FIELDS.filter(({ kind }) => kind === 'sum');
    const form = doc.getForm();
    // The order in which a viewer calculates fields. It needs the fields to exist, so it comes
    // after they are drawn.
    form.acroForm.dict.set(PDFName.of('CO'), doc.context.obj(sums.map(({ name }) => form.getField(name).ref)));
    return doc.save();
  });

function drawField(doc: PDFDocument, page: PDFPage, font: PDFFont, field: LaidField) {
  const { kind, name, place } = field;
  const { left, top, width, height } = place;
  const turned = isTurned(field.page);
  // Text and fields are turned with the page, so that they are seen upright.
  const rotate = degrees(turned ? 90 : 0);
  page.setRotation(rotate);
  const label = { font, size: 7, rotate };
  // PDF counts from the lower left corner. On a page turned by 90 degrees, that corner is seen at
  // the upper left, so the distance from the top becomes x and the distance from the left becomes
  // y.
  page.drawText(name, turned ? { ...label, x: top - 2, y: left } : { ...label, x: left, y: LONG - top + 2 });

  const look = { width, height, rotate, font, borderWidth: 0.5 };
  // The lower left corner of the field as it is seen. At left 40 and top 50 with a height of 16,
  // that is x 40, y 776 on an upright page, and x 66, y 40 on a turned one.
  const corner = turned ? { x: top + height, y: left } : { x: left, y: LONG - top - height };
  const form = doc.getForm();
  if (kind === 'box') return form.createCheckBox(name).addToPage(page, { ...look, ...corner });
  if (kind === 'choice') {
    const list = form.createDropdown(name);
    list.addOptions(['Allemagne', 'Belgique', 'Espagne', 'France', 'Italie', 'Suisse']);
    return list.addToPage(page, { ...look, ...corner });
  }
  const text = form.createTextField(name);
  text.addToPage(page, { ...look, ...corner });
  text.setFontSize(10);
  // Boxes and choices have returned by now, so only text fields can get scripts.
  const scripts = scriptsOf(field);
  if (scripts) text.acroField.dict.set(PDFName.of('AA'), doc.context.obj(scripts));
}

function scriptsOf({ kind, page }: LaidField) {
  const format = FORMATS[kind];
  // Plain text has no format, and so no scripts.
  if (!format) return undefined;
  const script = (code: string) => ({ S: 'JavaScript', JS: PDFHexString.fromText(code) });
  // Only the numbers of the same page, 12 of them. The names carry their own quotes, as the list
  // is pasted into the script below.
  const numbers = FIELDS.filter(other => other.page === page && other.kind === 'number').map(({ name }) => `"${name}"`);
  // `F` formats the value, `K` checks what is typed and `C` calculates. The replacement turns
  // `AFNumber_Format` into `AFNumber_Keystroke` and `AFDate_FormatEx` into `AFDate_KeystrokeEx`,
  // with the same arguments, so both scripts agree on the format.
  return {
    F: script(format),
    K: script(format.replace('_Format', '_Keystroke')),
    ...(kind === 'sum' && { C: script(`AFSimple_Calculate("SUM", new Array(${numbers}))`) }),
  };
}
