import { t } from '../i18n';
import { claimsPdfUa } from '../metadata/claimsPdfUa';
import { dictAt, flagAt } from '../pdf/objects';
import type { PDFDocument } from '../pdf/pdflib';
import { findBroken } from '../standards/findBroken';
import { inspect, type OnPage } from '../standards/inspection/inspection';
import { hasLayoutTags, structureKind } from '../structure/readStructure';
import { annotationLines } from './annotationLines';
import type { CheckResult } from './checkResult';
import { documentLines } from './documentLines';
import { line } from './line';
import { pageLines } from './pageLines';
import { structureLines } from './structureLines';
import { readStructure } from './structureSummary';
import { withRules } from './withRules';

export interface AccessibilityFacts {
  /** The author of a file forbids screen readers its text. */
  accessibilityDenied?: boolean;
  /** Where the document doesn't tell it yet: whether it is to declare itself accessible. */
  isDeclared?: boolean;
  /** The fonts of this computer are in it already, as far as it has them. */
  embedsFonts?: boolean;
  /** The user wants no tables and lists to be found by the layout. */
  refusesLayout?: boolean;
}

/** What keeps people who don't see a document from reading it. Only reads. */
export function checkAccessibility(doc: PDFDocument, facts: AccessibilityFacts = {}, onPage?: OnPage): CheckResult[] {
  const { isDeclared = claimsPdfUa(doc) } = facts;
  const seen = inspect(doc, { ...(onPage && { onPage }) });
  const structure = readStructure(doc);
  const isTagged = !!structure && flagAt(dictAt(doc.catalog, 'MarkInfo'), 'Marked') === true;
  const results = [
    ...documentLines(seen, isTagged, facts),
    ...pageLines(seen, isTagged),
    ...(structure ? structureLines(structure, doc.getPageCount()) : []),
    ...annotationLines(doc, structure, isTagged),
    ...reminders(),
    ...layoutLine(doc, facts),
    line(
      'pdfua',
      'info',
      isDeclared ? t('Le document se déclare conforme PDF/UA-1.') : t('Le document ne se déclare pas PDF/UA.'),
    ),
  ];
  // Without tags, the first line says it all. The metadata get their title with the declaration.
  const broken = isTagged ? findBroken(seen, 'UA-1').filter(({ line }) => line !== 'title') : [];
  const judged = withRules(results, broken);
  return structureKind(doc) === 'editor' ? judged.map(withoutTagging) : judged;
}

/** Of tags that the editor has made without a look at how the text is laid out. */
function layoutLine(doc: PDFDocument, { refusesLayout }: AccessibilityFacts): CheckResult[] {
  if (structureKind(doc) !== 'editor' || hasLayoutTags(doc)) return [];
  const told = t('S’il y a des tableaux ou des listes, ils se lisent comme de simples paragraphes.');
  if (!refusesLayout) return [line('layout', 'info', told, 'tag')];
  const why = t('Leur reconnaissance est décochée (Fichier › Options › Affichage › Accessibilité).');
  return [line('layout', 'info', `${told} ${why}`)];
}

/** Tags that are made at each save can't be made better at a click, unless with their tables and lists. */
function withoutTagging({ fix, ...result }: CheckResult): CheckResult {
  const isOfTags = fix === 'tag' || fix === 'tooltips';
  return fix && (!isOfTags || result.id === 'layout') ? { ...result, fix } : result;
}

/** What no program can tell. */
const reminders = (): CheckResult[] => [
  line(
    'order',
    'info',
    t(
      'Écoutez le document avec un lecteur d’écran (NVDA, Narrateur) : les colonnes et encadrés doivent se lire dans l’ordre.',
    ),
  ),
  line(
    'contrast',
    'info',
    t('Le texte doit contraster avec son fond (rapport de 4,5 pour 1 au moins, 3 pour 1 pour les grands caractères).'),
  ),
  line('color', 'info', t('Une information donnée par une couleur (rouge = refusé…) doit aussi être écrite.')),
];
