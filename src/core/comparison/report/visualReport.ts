import { colorOfHex, type Rgb } from '../../geometry/color';
import type { Rect } from '../../geometry/geometry';
import { coreLocale, t } from '../../i18n';
import { rulesOf, type VisualOptions } from '../visual/precision';
import {
  type ComparisonReport,
  type PagePicture,
  QUIET,
  type ReportLine,
  type ReportPane,
  type ReportSheet,
} from './report';

/** The pages of the reference and of the document that stand at the same place. */
export interface PlaceCompared {
  status: 'identical' | 'different' | 'added' | 'removed';
  /** In pixels of both pictures. */
  zones?: readonly Rect[];
  /** From 0 to 1, of the page. */
  share?: number;
  /** Nothing of a page that the report doesn't show. */
  reference?: PagePicture | undefined;
  document?: PagePicture | undefined;
}

export interface VisualResult {
  /** Of their files. */
  names: { document: string; reference: string };
  pageCount: { document: number; reference: number };
  places: readonly PlaceCompared[];
  options: VisualOptions;
  /** Something is covered in both: it is marked for redaction. */
  isMarked?: boolean;
}

const DEFAULT_COLOR: Rgb = [0.86, 0.15, 0.15];

export function countPlaces(places: readonly PlaceCompared[]) {
  const count = (...of: PlaceCompared['status'][]) => places.filter(({ status }) => of.includes(status)).length;
  return { identical: count('identical'), different: count('different'), unmatched: count('added', 'removed') };
}

export function visualReport({ names, pageCount, places, options, isMarked }: VisualResult): ComparisonReport {
  const color = colorOfHex(options.color) ?? DEFAULT_COLOR;
  const sheets: ReportSheet[] = [];
  const lines: ReportLine[] = [];
  let run = 0;
  for (const [index, place] of places.entries()) {
    const { status, reference, document, zones = [] } = place;
    const isShown = !!(reference || document);
    const isIdentical = status === 'identical';
    const heading = describe(place, index);
    if (isShown) {
      const marks = zones.map(rect => ({ style: 'zone' as const, color, rect }));
      const pane = (textOf: (name: string) => string, name: string, picture?: PagePicture): ReportPane => ({
        caption: { textOf, name },
        picture,
        marks,
      });
      const x = index + 1;
      sheets.push({
        heading,
        panes: [
          pane(name => t('Référence : {name} — page {x}', { name, x }), names.reference, reference),
          pane(name => t('Document : {name} — page {x}', { name, x }), names.document, document),
        ],
      });
    }
    // Nobody reads a line for each of a thousand pages in which nothing has changed.
    run = isIdentical && !isShown ? run + 1 : 0;
    if (run > 1) lines.pop();
    lines.push({
      text: run > 1 ? t('Pages {first} à {last} : identiques', { first: index + 2 - run, last: index + 1 }) : heading,
      size: 9,
      color: isIdentical ? QUIET : color,
      sheet: isShown ? sheets.length - 1 : undefined,
    });
  }
  return {
    title: t('Comparaison visuelle — {name}', { name: names.document }),
    lines: [...summaryOf({ names, pageCount, places, options }), ...(isMarked ? [markedLine()] : []), ...lines],
    sheets,
  };
}

function describe({ status, zones = [], share = 0 }: PlaceCompared, index: number): string {
  const x = index + 1;
  if (status === 'added') return t('Page {x} : ajoutée (absente de la référence)', { x });
  if (status === 'removed') return t('Page {x} : supprimée (absente du document)', { x });
  if (status === 'identical') return t('Page {x} : identique', { x });
  const percent = Math.max(1, Math.round(100 * share));
  return t('Page {x} : {count} zone(s) différente(s) ({percent} % de la page)', { x, count: zones.length, percent });
}

function summaryOf({ names, pageCount, places, options }: VisualResult): ReportLine[] {
  const [size, name] = [10, rulesOf(options.precision).name];
  const comments = options.ignoreComments ? t(' ; commentaires ignorés') : '';
  return [
    { text: t('Comparaison visuelle — Ostrel PDF'), size: 16, bold: true, gap: 4 },
    { text: t('Date : {date}', { date: new Date().toLocaleString(coreLocale()) }), size },
    fileLine(name => t('Document : {name} ({count} pages)', { name, count: pageCount.document }), names.document),
    fileLine(name => t('Référence : {name} ({count} pages)', { name, count: pageCount.reference }), names.reference),
    { text: t('Précision : {precision}{comments}', { precision: t(name), comments }), size, gap: 4 },
    {
      text: t(
        '{identical} page(s) identique(s), {different} page(s) différente(s), {unmatched} page(s) sans correspondance.',
        countPlaces(places),
      ),
      size: 11,
      bold: true,
      gap: 4,
    },
  ];
}

export const markedLine = (): ReportLine => ({ text: markedSentence(), size: 10, gap: 4 });

export const markedSentence = () => t('Les zones à caviarder sont couvertes sur les pages des deux versions.');

export const fileLine = (textOf: (name: string) => string, name: string): ReportLine => ({
  text: { textOf, name },
  size: 10,
});
