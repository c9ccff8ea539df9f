import { t } from '../i18n';
import type { CheckResult } from './checkResult';
import { judged, line } from './line';
import type { StructureSummary } from './structureSummary';

const MOST_LEVELS = 4;

export function structureLines(found: StructureSummary, pageCount: number): CheckResult[] {
  const { types, figures, figuresWithoutAlt, tables, tablesWithoutHeaders, badLists } = found;
  const results = [
    figuresWithoutAlt
      ? line(
          'altText',
          'fail',
          t('{figuresWithoutAlt} figure(s) sur {figures} sans texte de remplacement.', { figuresWithoutAlt, figures }),
          'altText',
        )
      : line(
          'altText',
          'ok',
          figures ? t('Les {figures} figure(s) ont un texte de remplacement.', { figures }) : t('Aucune figure.'),
        ),
    headingLine(found, pageCount),
  ];
  if (tables)
    results.push(
      judged(
        'tables',
        tablesWithoutHeaders,
        t('{tablesWithoutHeaders} tableau(x) sans cellule d’en-tête (TH).', { tablesWithoutHeaders }),
        t('Chaque tableau a ses cellules d’en-tête.'),
      ),
      judged(
        'tableStructure',
        found.tableRelations,
        t('{n} élément(s) de tableau mal placé(s) : TR sous Table, THead, TBody ou TFoot ; TH et TD sous TR.', {
          n: found.tableRelations,
        }),
        t('Lignes et cellules des tableaux bien rangées.'),
      ),
      judged(
        'tableRegular',
        found.irregularTables,
        t(
          '{n} tableau(x) dont les lignes n’ont pas le même nombre de cellules : ajoutez les cellules manquantes ou leurs étendues (RowSpan, ColSpan).',
          { n: found.irregularTables },
        ),
        t('Chaque ligne des tableaux a le même nombre de cellules.'),
      ),
      judged(
        'tableSummary',
        found.tablesWithoutSummary,
        t('{n} tableau(x) sur {tables} sans résumé (attribut Summary, volet Balises › Propriétés).', {
          n: found.tablesWithoutSummary,
          tables,
        }),
        t('Chaque tableau a un résumé.'),
      ),
    );
  if (types.includes('L'))
    results.push(
      judged(
        'lists',
        badLists,
        t('{badLists} liste(s) mal construite(s) (éléments hors LI).', { badLists }),
        t('Les listes sont bien construites.'),
      ),
    );
  if (types.includes('LI') || found.badListItems)
    results.push(
      judged(
        'listItems',
        found.badListItems,
        t('{n} élément(s) de liste mal construit(s) : un LI ne contient que Lbl (puce ou numéro) et LBody (contenu).', {
          n: found.badListItems,
        }),
        t('Chaque élément de liste contient son étiquette et son contenu.'),
      ),
    );
  if (types.length)
    results.push(
      judged(
        'altNested',
        found.altNested,
        t(
          '{n} élément(s) dont le texte de remplacement recouvre celui d’un élément qu’il contient (un seul niveau est lu).',
          { n: found.altNested },
        ),
        t('Aucun texte de remplacement n’en recouvre un autre.'),
      ),
      judged(
        'altContent',
        found.altWithoutContent,
        t('{n} texte(s) de remplacement sans contenu de la page : un lecteur d’écran ne les rencontre jamais.', {
          n: found.altWithoutContent,
        }),
        t('Chaque texte de remplacement accompagne un contenu de la page.'),
      ),
      judged(
        'altHidesAnnot',
        found.altHidesAnnot,
        t('{n} texte(s) de remplacement couvrent un lien ou un commentaire, qui n’est alors plus annoncé.', {
          n: found.altHidesAnnot,
        }),
        t('Aucun texte de remplacement ne masque d’annotation.'),
      ),
    );
  return results;
}

function headingLine({ types, skippedLevels }: StructureSummary, pageCount: number): CheckResult {
  const headings = types.filter(type => /^H[1-6]?$/.test(type)).length;
  if (!headings)
    return line(
      'headings',
      pageCount > 2 ? 'warning' : 'info',
      t('Aucun titre repéré : la navigation par titres est impossible.'),
    );
  return judged(
    'headings',
    skippedLevels.length,
    t('Niveaux de titres sautés : {join}.', { join: skippedLevels.slice(0, MOST_LEVELS).join(', ') }),
    t('{headings} titre(s), niveaux sans saut.', { headings }),
  );
}
