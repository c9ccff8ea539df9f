import { t } from '../i18n';
import { dictAt, entryAt, flagAt, infoOf, textAt } from '../pdf/objects';
import type { PDFDocument } from '../pdf/pdflib';
import { fontsWithoutUnicode, nonEmbeddedFonts } from '../standards/fonts/missingFonts';
import type { Inspection } from '../standards/inspection/inspection';
import type { AccessibilityFacts } from './checkAccessibility';
import type { CheckResult } from './checkResult';
import { languageLine } from './languageLine';
import { line } from './line';

const LONG_DOCUMENT = 20;

export function documentLines(
  seen: Inspection,
  isTagged: boolean,
  { accessibilityDenied, embedsFonts }: AccessibilityFacts,
): CheckResult[] {
  const { doc } = seen;
  const title = textAt(infoOf(doc), 'Title')?.trim();
  const showsTitle = flagAt(dictAt(doc.catalog, 'ViewerPreferences'), 'DisplayDocTitle') === true;
  const [missing, mute] = [nonEmbeddedFonts(seen), fontsWithoutUnicode(seen)];
  return [
    isTagged
      ? line(
          'tagged',
          'ok',
          t('Le document a une structure (titres, paragraphes, figures) lue par les lecteurs d’écran.'),
        )
      : line(
          'tagged',
          'fail',
          t('Aucune structure : un lecteur d’écran lit le texte dans le désordre, sans titres ni figures.'),
          'tag',
        ),
    languageLine(doc),
    title
      ? line('title', 'ok', t('« {title} »', { title }))
      : line('title', 'fail', t('Le document n’a pas de titre (Édition › Propriétés).'), 'title'),
    showsTitle
      ? line('displayTitle', 'ok', t('Les lecteurs PDF affichent le titre plutôt que le nom du fichier.'))
      : line(
          'displayTitle',
          'fail',
          t('Les lecteurs PDF affichent le nom du fichier au lieu du titre.'),
          'displayTitle',
        ),
    accessibilityDenied
      ? line('permissions', 'fail', t('L’auteur interdit l’accès au texte pour les lecteurs d’écran (Protection).'))
      : line('permissions', 'ok', t('Les lecteurs d’écran ont accès au texte.')),
    bookmarkLine(doc),
    fontLine(missing.join(', '), !!embedsFonts),
    mute.length
      ? line(
          'unicode',
          'warning',
          t('Polices sans correspondance Unicode : {join}. Leur texte peut être mal lu à voix haute.', {
            join: mute.join(', '),
          }),
        )
      : line('unicode', 'ok', t('Le texte de chaque police se restitue en Unicode.')),
  ];
}

function fontLine(join: string, isTried: boolean): CheckResult {
  if (!join) return line('fonts', 'ok', t('Toutes les polices sont incorporées.'));
  if (isTried)
    return line(
      'fonts',
      'fail',
      t(
        'Polices introuvables sur ce poste : {join}. Installez-les, ou refaites le PDF depuis le document d’origine avec une autre police.',
        { join },
      ),
    );
  const detail = t('Polices non incorporées : {join}. Elles peuvent l’être depuis les polices du poste.', { join });
  return line('fonts', 'fail', detail, 'fonts');
}

function bookmarkLine(doc: PDFDocument): CheckResult {
  const pageCount = doc.getPageCount();
  if (entryAt(dictAt(doc.catalog, 'Outlines'), 'First'))
    return line('bookmarks', 'ok', t('Le document a des signets pour s’y déplacer.'));
  if (pageCount <= LONG_DOCUMENT)
    return line('bookmarks', 'info', t('Pas de signets (recommandés pour un document long).'));
  const detail = t('Document de {pageCount} pages sans signets : ajoutez-en pour faciliter la navigation.', {
    pageCount,
  });
  return line('bookmarks', 'warning', detail, 'bookmarks');
}
