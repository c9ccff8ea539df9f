import type { BuildResult } from '../../build/build';
import { pageSpans } from '../../document/pageSpans';
import { t } from '../../i18n';
import type { FileOptions } from '../options';

const SHOWN_LETTERS = 20;
const SHOWN_LAYERS = 5;

type Wishes = Partial<Pick<FileOptions, 'pdfa' | 'isPart'>>;

/**
 * What a rewritten file no longer is, which is so for each that was. A part is no archive until the last build makes one of
 * the whole.
 */
export const whatItWas = ({ wasArchive }: BuildResult, { pdfa, isPart }: Wishes): string[] =>
  wasArchive && !pdfa && !isPart ? [t('n’est plus une archive PDF/A')] : [];

/** Nobody sees it when the file opens, but whoever gets that can show it. */
export const stillHidden = ({ hiddenLayers: names = [] }: BuildResult): string[] =>
  names.length
    ? [t('calques masqués encore dans le fichier : {list}', { list: names.slice(0, SHOWN_LAYERS).join(', ') })]
    : [];

/** What a build could not write: a line for each. */
export const whatIsMissing = (built: BuildResult): string[] => {
  const { signaturesRemoved, lostBinaries, pagesAsPictures, untaggedPages, missingLetters, sanitized, grayed } = built;
  const unfilled = [...built.failedFields, ...(sanitized?.keptFields ?? [])];
  const cutHeaders = pageSpans(built.cutHeaders ?? []);
  const letters = [...missingLetters].slice(0, SHOWN_LETTERS).join(' ');
  return [
    signaturesRemoved && t('{signaturesRemoved} signature(s) d’origine retirée(s)', { signaturesRemoved }),
    unfilled.length && t('champs que les pages ne montrent pas : {join}', { join: unfilled.join(', ') }),
    lostBinaries && t('{count} {count|image illisible manque|images illisibles manquent}', { count: lostBinaries }),
    pagesAsPictures &&
      t('{count} {count|page caviardée devenue une image|pages caviardées devenues des images}', {
        count: pagesAsPictures,
      }),
    cutHeaders &&
      t('en-tête ou pied de page en partie caché par le caviardage, page(s) {pages}', { pages: cutHeaders }),
    untaggedPages && t('{count} {count|page|pages} au contenu illisible sans balises', { count: untaggedPages }),
    letters && t('lettres absentes des polices, remplacées par « ? » : {letters}', { letters }),
    sanitized?.croppedPagesLeft &&
      t('contenu caché gardé sur {count} page(s) recadrée(s)', { count: sanitized.croppedPagesLeft }),
    grayed?.skipped && t('{count} {count|image laissée|images laissées} en couleur', { count: grayed.skipped }),
    grayed?.keepsColors && t('dégradés et tons directs laissés en couleur'),
  ].flatMap(text => text || []);
};
