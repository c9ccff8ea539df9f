import { coreLocale, t } from '../../i18n';
import { type CompareOutcome, countDifferences, type Difference, pageNumbers, sidesOf } from '../difference';
import { neighbourPages } from './neighbourPage';
import { markedNote, withoutMarked } from './withoutMarked';

/** The differences as a text, a line for each. What is marked for redaction is not among them. */
export function compareReport(
  whole: CompareOutcome,
  currentName: string,
  otherName: string,
  pageCount: number,
): string {
  const outcome = withoutMarked(whole);
  const { differences, options } = outcome;
  const { openIsOld = false } = options;
  const otherPageCount = outcome.pageCount[openIsOld ? 'newer' : 'older'];
  const { format, ...counts } = countDifferences(differences);
  const besides = neighbourPages(outcome, openIsOld ? 'older' : 'newer');

  function lineOf(difference: Difference, rank: number) {
    const { open, reference } = sidesOf(difference, openIsOld);
    const beside = open.length ? undefined : besides(rank);
    const page = pageNumbers(beside === undefined ? open : [{ page: beside, rects: [] }]);
    const otherPage = pageNumbers(reference);
    const place = [page ? t('page {x}', { x: page }) : [], otherPage ? t('réf. page {otherPage}', { otherPage }) : []];
    const whole = difference.wholePage ? ` ${t('(page entière)')}` : '';
    return `[${place.flat().join(', ')}] ${labelOf(difference)}${whole} : ${textsOf(difference)}`;
  }
  const lines = [
    t('Comparaison de documents — Ostrel PDF'),
    `Date : ${new Date().toLocaleString(coreLocale())}`,
    openIsOld
      ? t('Document ouvert (ancienne version) : {currentName} ({pageCount} pages)', { currentName, pageCount })
      : t('Document ouvert : {currentName} ({pageCount} pages)', { currentName, pageCount }),
    openIsOld
      ? t('Document de référence (nouvelle version) : {otherName} ({otherPageCount} pages)', {
          otherName,
          otherPageCount,
        })
      : t('Document de référence : {otherName} ({otherPageCount} pages)', { otherName, otherPageCount }),
    '',
    t('{length} différence(s) : {added} ajout(s), {removed} suppression(s), {changed} modification(s).', {
      length: differences.length,
      ...counts,
    }) + (format ? ` ${t('Dont {format} de mise en forme.', { format })}` : ''),
    ...(markedNote(whole) ? [markedNote(whole)] : []),
    '',
    ...differences.map(lineOf),
  ];
  return lines.map(line => `${line}\r\n`).join('');
}

function labelOf({ kind }: Difference) {
  if (kind === 'added') return t('Ajouté');
  if (kind === 'removed') return t('Supprimé');
  return kind === 'changed' ? t('Modifié') : t('Mise en forme');
}

function textsOf({ kind, before, after }: Difference) {
  if (kind === 'added') return `« ${after} »`;
  if (kind === 'removed') return `« ${before} »`;
  return `« ${before} » → « ${after} »`;
}
