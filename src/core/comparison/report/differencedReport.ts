import { type Point, transformRect } from '../../geometry/geometry';
import { coreLocale, french, t } from '../../i18n';
import type { CompareOptions, CompareOutcome, Difference, DiffKind, PagePair } from '../difference';
import { MARKUP_COLORS } from './markupColors';
import {
  type ComparisonReport,
  type MarkStyle,
  type PagePicture,
  QUIET,
  type ReportLine,
  type ReportMark,
  type ReportPane,
  type ReportSheet,
} from './report';
import { fileLine, markedLine } from './visualReport';
import { withoutMarked } from './withoutMarked';

export type ReportedVersion = 'older' | 'newer';

/** How a difference is marked in each version. */
const STYLES: Readonly<Record<DiffKind, { [version in ReportedVersion]?: MarkStyle }>> = {
  added: { newer: 'underline' },
  removed: { older: 'strike' },
  changed: { older: 'box', newer: 'box' },
  format: { older: 'cloud', newer: 'cloud' },
};

const LEGEND: readonly [style: MarkStyle, kind: DiffKind, text: string][] = [
  ['underline', 'added', french('souligné : texte ajouté (nouvelle version)')],
  ['strike', 'removed', french('barré : texte supprimé (ancienne version)')],
  ['box', 'changed', french('encadré : texte modifié (des deux côtés)')],
  ['cloud', 'format', french('nuage : même texte, autre mise en forme (des deux côtés)')],
];

/** The pictures of the pairs that differ, in their order. */
export type PairPictures = readonly { [version in ReportedVersion]?: PagePicture | undefined }[];

export interface DifferencedResult {
  outcome: CompareOutcome;
  names: { [version in ReportedVersion]: string };
  pictures: PairPictures;
}

/** The pairs that get a sheet. */
export const shownPairs = ({ pairs }: CompareOutcome) => pairs.filter(({ status }) => status !== 'identical');

export function differencedReport(
  { outcome: whole, names, pictures }: DifferencedResult,
  title: string,
): ComparisonReport {
  const outcome = withoutMarked(whole);
  const sheets: ReportSheet[] = [];
  const lines: ReportLine[] = [];
  let run: PagePair[] = [];
  for (const pair of outcome.pairs) {
    const isIdentical = pair.status === 'identical';
    const previous = run.at(-1);
    const goesOn = isIdentical && previous?.older === (pair.older ?? 0) - 1 && previous.newer === (pair.newer ?? 0) - 1;
    run = isIdentical ? [...(goesOn ? run : []), pair] : [];
    if (run.length > 1) lines.pop();
    lines.push({
      text: run.length > 1 ? describeRun(run) : describePair(pair),
      size: 9,
      ...(isIdentical ? { color: QUIET } : { sheet: sheets.length }),
    });
    if (isIdentical) continue;
    const shown = pictures[sheets.length];
    const pane = (version: ReportedVersion, textOf: ReportPane['caption']['textOf']): ReportPane => {
      const [picture, page] = [shown?.[version], pair[version]];
      const differences = pair.differences.flatMap(rank => outcome.differences[rank] ?? []);
      return {
        caption: { textOf, name: names[version] },
        picture,
        marks: picture && page !== null ? differences.flatMap(each => marksOf(each, version, page, picture)) : [],
      };
    };
    const [x, y] = [(pair.older ?? 0) + 1, (pair.newer ?? 0) + 1];
    sheets.push({
      heading: describePair(pair),
      panes: [
        pane('older', name =>
          pair.older === null
            ? t('Ancienne version : {name}', { name })
            : t('Ancienne version : {name} — page {x}', { name, x }),
        ),
        pane('newer', name =>
          pair.newer === null
            ? t('Nouvelle version : {name}', { name })
            : t('Nouvelle version : {name} — page {x}', { name, x: y }),
        ),
      ],
    });
  }
  return {
    title: t('Comparaison de documents — rapport différencié — {name}', { name: title }),
    lines: [...summaryOf(outcome, names), ...(outcome.marked ? [markedLine()] : []), ...lines],
    sheets,
  };
}

function marksOf(
  { kind, ...places }: Difference,
  version: ReportedVersion,
  page: number,
  { matrix }: PagePicture,
): ReportMark[] {
  const style = STYLES[kind][version];
  if (!style) return [];
  const [a, b, c, d] = matrix;
  return places[version].flatMap(({ page: own, insertion, rects, feet: [x, y] = [0, -1] }) => {
    if (own !== page || insertion) return [];
    const feet: Point = [a * x + c * y, b * x + d * y];
    return rects.map(rect => ({ style, color: MARKUP_COLORS[kind], rect: transformRect(matrix, rect), feet }));
  });
}

function describePair({ status, older, newer, differences }: PagePair): string {
  const [a, b] = [(older ?? 0) + 1, (newer ?? 0) + 1];
  if (status === 'added') return t('Nouvelle page {b} : ajoutée (absente de l’ancienne version)', { b });
  if (status === 'removed') return t('Ancienne page {a} : supprimée (absente de la nouvelle version)', { a });
  if (status === 'identical') return t('Ancienne page {a}, nouvelle page {b} : identiques', { a, b });
  return t('Ancienne page {a}, nouvelle page {b} : {count} différence(s)', { a, b, count: differences.length });
}

function describeRun(run: readonly PagePair[]): string {
  const [first, last] = [run[0], run.at(-1)].map(pair => [(pair?.older ?? 0) + 1, (pair?.newer ?? 0) + 1] as const);
  const [[a = 0, b = 0] = [], [c = 0, d = 0] = []] = [first, last];
  return t('Anciennes pages {a} à {c}, nouvelles pages {b} à {d} : identiques', { a, b, c, d });
}

function ignoredOf({ ignoreCase, ignoreAccents }: CompareOptions) {
  return [ignoreCase && t('casse ignorée'), ignoreAccents && t('accents ignorés')].filter(Boolean).join(', ');
}

function summaryOf({ words, pageCount, pairs, options }: CompareOutcome, names: DifferencedResult['names']) {
  const count = (wanted: PagePair['status']) => pairs.filter(({ status }) => status === wanted).length;
  const ignored = ignoredOf(options);
  const wordLines = [
    t('Mots ajoutés : {count}', { count: words.added }),
    t('Mots supprimés : {count}', { count: words.removed }),
    t('Mots identiques : {count}', { count: words.identical }),
    options.formatting
      ? t('Mots mis en forme autrement : {count}', { count: words.formatted })
      : t('Mise en forme : non comparée (case « Mise en forme » du volet Comparer)'),
  ];
  const lines: ReportLine[] = [
    { text: t('Comparaison de documents — rapport différencié — Ostrel PDF'), size: 16, bold: true, gap: 4 },
    { text: t('Date : {date}', { date: new Date().toLocaleString(coreLocale()) }), size: 10 },
    fileLine(name => t('Ancienne version : {name} ({count} pages)', { name, count: pageCount.older }), names.older),
    fileLine(name => t('Nouvelle version : {name} ({count} pages)', { name, count: pageCount.newer }), names.newer),
    ...(ignored ? [{ text: t('Options : {options}', { options: ignored }), size: 10 }] : []),
    ...wordLines.map((text, index) => ({ text, size: 11, bold: true, gap: index === 3 ? 4 : 0 })),
    {
      text: t(
        '{identical} page(s) identique(s), {different} page(s) différente(s), {added} page(s) ajoutée(s), {removed} page(s) supprimée(s).',
        {
          identical: count('identical'),
          different: count('different'),
          added: count('added'),
          removed: count('removed'),
        },
      ),
      size: 10,
      bold: true,
      gap: 6,
    },
    ...LEGEND.map(([style, kind, text], index) => ({
      text: t(text),
      size: 9,
      sample: { style, color: MARKUP_COLORS[kind] },
      gap: index === LEGEND.length - 1 ? 4 : 0,
    })),
  ];
  return lines;
}
