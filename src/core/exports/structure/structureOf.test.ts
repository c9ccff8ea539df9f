import { expect, test } from 'vitest';
import { drawnPage } from '../../../../test/fixtures/drawnPage';
import { latin1Bytes } from '../../pdf/strings';
import type { CellPlace } from '../../tables/cellPlace';
import type { DocxPage } from '../pages/exportPage';
import type { PageItem, TableItem } from './exportStructure';
import { stripLineNumbers } from './lineNumbers';
import { markParties } from './parties';
import { linesInOrder, pageRegions } from './regions';
import { textOf } from './runs';
import { structureOf } from './structureOf';

const outline = (...pages: DocxPage[]) => structureOf(pages).pages.map(({ items }) => items.flatMap(itemOutline));

function itemOutline(item: PageItem): string[] {
  if (item.kind === 'image') return [`image ${item.image.text ?? ''}`.trim()];
  if (item.kind === 'table') return [tableOutline(item.table)];
  return (item.kind === 'box' ? item.box : item).paragraphs.map(({ role, columnBreak, runs }) =>
    [role, columnBreak && 'break', textOf(runs).replaceAll('\u00ad', '¬')].filter(Boolean).join(': '),
  );
}

const tableOutline = ({ rows }: TableItem) =>
  rows.map(({ cells }) => cells.map(({ runs }) => textOf(runs)).join(' | ')).join(' / ');

test('lines become paragraphs, lists and headings without any tags', () => {
  const page = drawnPage(`
# Les travaux
Le conseil municipal a voté les crédits nécessaires aux tra-
vaux de l’école, qui commenceront dès le mois de septembre et
dureront un an.
Les habitants seront informés par courrier et par voie d’affi-
chage :
• à la mairie
• dans toutes les écoles de la commune, où des réunions avec
  les parents sont prévues
1. Recenser les besoins
2. Publier les résultats
Annexes . . . . . . . . . . . 12

* Article 3 Le calendrier
Le calendrier est fixé par le maire, après avis de la commis-
sion des finances.`);
  expect(outline(page)).toEqual([
    [
      'h1: Les travaux',
      'Le conseil municipal a voté les crédits nécessaires aux tra¬vaux de l’école, qui commenceront dès le mois de septembre et dureront un an.',
      'Les habitants seront informés par courrier et par voie d’affi¬chage :',
      'li: à la mairie',
      'li: dans toutes les écoles de la commune, où des réunions avec les parents sont prévues',
      'ol: Recenser les besoins',
      'ol: Publier les résultats',
      'Annexes\t12',
      'h2: Article 3 Le calendrier',
      'Le calendrier est fixé par le maire, après avis de la commis¬sion des finances.',
    ],
  ]);
});

test('the answers of a form stay below each other, however long they are', () => {
  const answers = ['Responsable légal : Mme Béranger-Duchêne, aide-soignante', 'Téléphone : 06 16 38 15 81'];
  expect(outline(drawnPage(answers.join('\n')))).toEqual([answers]);
});

test('a paragraph or a list that is read from the right is one too', () => {
  const page = drawnPage(`
אבג דהו זחט אבג דהו זחט אבג דהו זחט אבג דהו
                           זחט אבג דהו זחט.
 אבג דהו זחט אבג דהו זחט אבג דהו זחט אבג דה
                                   זחט אבג.
                           אבג דהו 12     •
                           זחט אבג דה     •`);
  expect(outline(page)).toEqual([
    [
      'אבג דהו זחט אבג דהו זחט אבג דהו זחט אבג דהו זחט אבג דהו זחט.',
      'אבג דהו זחט אבג דהו זחט אבג דהו זחט אבג דה זחט אבג.',
      'li: אבג דהו 12',
      'li: זחט אבג דה',
    ],
  ]);
});

test('hyphens at the end of a line stay where they belong to the word', () => {
  const page = drawnPage(`
Le maire a rappelé les règles de la commune, et les dates des rendez-
vous. Les pièces qui sont citées ci-dessus sont à joindre à la deman-
de, et la salle des fêtes reste ouverte : la vente aura lieu à Notre-
Dame, comme toute autre réunion publique, avec les auto-
risations.`);
  expect(outline(page)[0]?.join('')).toMatch(/rendez-vous\..*deman¬de,.*Notre-Dame.*auto¬risations\./);
});

test('amounts of one width stand on the right, where their heading shows it', () => {
  const page = drawnPage(`
Poste        Code postal     Budget (en euros)
Personnel    01000                    1 250,00
Énergie      75001                    1 310,00
Total        13000                    1 560,00`);
  const [table] = structureOf([page]).pages[0]?.items ?? [];
  const cells = table?.kind === 'table' ? table.table.rows[1]?.cells : undefined;
  expect(cells?.map(({ align }) => align)).toEqual([undefined, undefined, 'right']);
});

test('what stands in columns is a table, with its long cells', () => {
  const page = drawnPage(`
Voici les dépenses de la commune, telles qu’elles ont été votées :
Poste             Budget      Réalisé
Personnel      1 250,00      1 198,45
Énergie des      310,00        402,18
bâtiments
Total          1 560,00      1 600,63

Maire               Jeanne Martin
Adjoint             Paul Durand
Secrétaire          Anne Petit`);
  expect(outline(page)[0]?.slice(1)).toEqual([
    'Poste | Budget | Réalisé / Personnel | 1 250,00 | 1 198,45 / Énergie des bâtiments | 310,00 | 402,18 / Total | 1 560,00 | 1 600,63',
    'Maire | Jeanne Martin / Adjoint | Paul Durand / Secrétaire | Anne Petit',
  ]);
});

test('amounts in the middle of their rows keep the table together, however many rows have two lines', () => {
  const row = (at: number, label: string[], amount: string) =>
    [...label.map((text, line) => [text, 50, line] as const), [amount, 250, (label.length - 1) / 2] as const].map(
      ([text, x, line]) => ({
        y: 700 - 30 * at - 12 * line,
        size: 10,
        bold: false,
        segments: [{ text, x, width: 40 }],
      }),
    );
  const names = ['Loyer', 'Achat', 'Frais', 'Vente', 'Prime', 'Taxe'];
  const rows = names.flatMap((name, at) => row(at + 1, [name, 'du bureau'], `${at + 1}50,00`));
  const [name, amount] = row(0, ['Poste'], 'Montant').map(({ segments }) => segments);
  const heading = { y: 700, size: 10, bold: true, segments: [...(name ?? []), ...(amount ?? [])] };
  const lines = [heading, ...rows].toSorted((a, b) => b.y - a.y);
  expect(outline({ ...drawnPage(''), lines })).toEqual([
    [['Poste | Montant', ...names.map((each, at) => `${each} du bureau | ${at + 1}50,00`)].join(' / ')],
  ]);
});

test('a table goes on over the end of a page, if only with one row', () => {
  const first = drawnPage(`
Pièce     Libellé               Débit      Crédit
AC-1      Loyer                250,00
AC-2      Achat                410,00
AC-3      Vente                            900,00`);
  const last = 'AC-4      Location des          75,00\n          locaux';
  expect(outline(first, drawnPage(`${last}\n\n\n\nFait à Lyon, le 3 avril.`))[1]).toEqual([
    'AC-4 | Location des locaux | 75,00 | ',
    'Fait à Lyon, le 3 avril.',
  ]);
  const signatures = 'Le maire,            Le secrétaire,';
  expect(outline(first, drawnPage(signatures))[1]).toEqual([expect.not.stringContaining('|')]);
});

test.each([
  ['without lines', []],
  ['with lines between the rows', [541.5, 529, 509.5, 497, 478]],
])(
  'long cells that end beside the amounts of their row, as spreadsheets set them, join no row above, %s',
  (_, edges) => {
    const line = (y: number, ...texts: [text: string, x: number, width: number][]) => ({
      ...{ y, size: 8, bold: false },
      segments: texts.map(([text, x, width]) => ({ text, x, width })),
    });
    const lines = [
      line(544.6, ['Nom', 72, 18], ['Emploi', 174, 26], ['Brut', 288, 17]),
      line(531.8, ['Kergoat Étienne', 72, 57], ['Agent de cantine', 174, 60], ['433,48', 281, 24]),
      line(521.3, ['Lefèvre-Dumoulin Anne-', 72, 86], ['ATSEM principale 1re', 174, 77]),
      line(512.4, ['Sophie', 72, 25], ['classe', 174, 23], ['942,52', 281, 24]),
      line(499.7, ['Ça-Va Noël', 72, 41], ['Animateur', 174, 36], ['631,71', 281, 24]),
      line(489.2, ['ATSEM principale 1re', 174, 77]),
      line(480.3, ['Abgrall Yann', 72, 46], ['classe', 174, 23], ['443,04', 281, 24]),
      // Some rows are a little lower than their texts need.
      line(471.8, ['Agent d’entretien des', 174, 76]),
      line(462.9, ['bâtiments communaux', 174, 75]),
      line(454, ['Dupont Marie', 72, 47], ['scolaires', 174, 33], ['456,48', 281, 24]),
    ];
    const rules = edges.map(y => ({ y, x1: 70, x2: 306, color: '000000' }));
    expect(outline({ ...drawnPage(''), lines, rules })[0]).toEqual([
      'Nom | Emploi | Brut / Kergoat Étienne | Agent de cantine | 433,48 / Lefèvre-Dumoulin Anne-Sophie | ATSEM principale 1re classe | 942,52 / Ça-Va Noël | Animateur | 631,71 / Abgrall Yann | ATSEM principale 1re classe | 443,04 / Dupont Marie | Agent d’entretien des bâtiments communaux scolaires | 456,48',
    ]);
  },
);

test('rows below a heading are no further lines of it, where a mark stands close to its remark', () => {
  const page = drawnPage(`
*         Matière    Note           Remarque
Français             18,0 Attention !
Calcul               16,0 Des progrès réguliers.
Histoire             15,5 Doit relire ses dictées.
Sport                11,0 Ensemble satisfaisant.`);
  expect(outline(page)[0]).toEqual([
    expect.stringMatching(/^Matière \| Note \| Remarque \/ Français \| 18,0 [^/]* \/ Calcul \| 16,0 .*Sport \| 11,0/),
  ]);
});

test('what stands below a bold label of a table stays in its cell', () => {
  const page = drawnPage(`
* Assuré         Adresse du bien
                 rue des Lilas
* Agent          Compagnie
                 la Mutuelle
* Échéance       Paiement
                 par mois`);
  expect(outline(page)[0]).toEqual([
    'Assuré | Adresse du bien rue des Lilas / Agent | Compagnie la Mutuelle / Échéance | Paiement par mois',
  ]);
});

const column = (text: string, count: number) =>
  Array.from({ length: count }, (_, index) => `${text} ${index}`.padEnd(42));

test('columns are read one after the other, below the title that stands over them', () => {
  const [left, right] = [
    column('Le texte de la colonne de gauche va', 8),
    column('et le texte de droite se lit apres', 8),
  ];
  const rows = left.map((text, index) => `${text}    ${right[index]}`);
  const page = drawnPage(['# Un titre qui couvre les deux colonnes de toute la page', ...rows].join('\n'));
  const { pages } = structureOf([page]);
  expect(pages.map(({ columns, isBelow }) => [columns.length, !!isBelow])).toEqual([
    [1, false],
    [2, true],
  ]);
  const plain = linesInOrder(page.lines, page).map(({ segments }) => segments.map(({ text }) => text).join(' '));
  expect(plain).toEqual(
    ['Un titre qui couvre les deux colonnes de toute la page', ...left, ...right].map(text => text.trim()),
  );
  // In the middle of a sentence, the paragraph goes on.
  expect(outline(page)[1]?.join('')).toMatch(/^Le texte.*gauche va 7 et le texte.*apres 7$/);
});

test('a text flows around a framed one and around a picture, and both move with it', () => {
  const rows = `
Le conseil municipal a examiné la demande de subvention que l’association sportive a déposée
en mai pour les vestiaires, qui datent de plus de            « Un terrain pour
trente ans et ne répondent plus aux normes, comme            tous les enfants »
le service technique l’a constaté pendant toutes les visites qu’il a faites depuis le début
de l’année avec les sportifs.`;
  const rect = [318, 760, 450, 786] as const;
  const text = /^Le conseil .* déposée en mai .* de plus de trente ans .* comme le service .* sportifs\.$/;
  const framed = drawnPage(rows, { boxes: [{ rect, color: 'AA0000' }] });
  const pictured = drawnPage(rows.replaceAll(/ {2,}.*/g, ''), { images: [{ rect, file: latin1Bytes('\x89PNG') }] });
  for (const [page, floating] of [
    [framed, '« Un terrain pour tous les enfants »'],
    [pictured, 'image'],
  ] as const) {
    expect(outline(page)).toEqual([[floating, expect.stringMatching(text)]]);
    const [item] = structureOf([page]).pages[0]?.items ?? [];
    expect(item).toMatchObject({ place: { text: 'around', below: expect.closeTo(11.4, 0) } });
  }
});

test('a frame around several paragraphs is as large as it was, and its lines are no rules', () => {
  const rect = [40, 760, 560, 806] as const;
  const rules = [806, 760].map(y => ({ y, x1: 40, x2: 560, color: '006699' }));
  const page = drawnPage('Mairie de Nantes.\n\nService des sports.\n\n\n\nMonsieur le maire,', {
    shades: [{ rect, color: 'DDEEFF' }],
    rules,
  });
  const [text] = structureOf([page]).pages[0]?.items ?? [];
  const [first, second, third] = text?.kind === 'text' ? text.paragraphs : [];
  expect(first).toMatchObject({ box: '006699', shade: 'DDEEFF', padding: { left: 10 } });
  expect(second?.padding).toEqual(first?.padding);
  expect([first, second, third].map(each => each?.ruleBelow ?? each?.ruleAbove)).toEqual([
    undefined,
    undefined,
    undefined,
  ]);
  expect(third?.padding).toBeUndefined();
});

test('the text of a full column flows on in the next, but for a heading at its foot', () => {
  const breaksOf = (foot: string) => {
    const rows = column('Le texte de la colonne va au bord.', 62).map(text => `${text}    ${text}`);
    const page = drawnPage(
      [
        ...rows,
        `${foot}${column('Article 3 Le calendrier', 1)}    ${column('Le texte de la colonne va au bord.', 1)}`,
      ].join('\n'),
    );
    return outline(page)
      .flat()
      .filter(text => text.includes('break')).length;
  };
  expect([breaksOf(''), breaksOf('* ')]).toEqual([0, 1]);
});

test('a sidebar is read by itself, and a table with short names is not one', () => {
  const names = [
    'Jeanne Martin-Durand',
    'Assistante',
    'Saint-Aubin',
    'Téléphone',
    'Courriel',
    'Site internet',
    'Permis B',
  ];
  const text = column('Une expérience de plusieurs années dans la', 9);
  const beside = drawnPage(text.map(line => `${' '.repeat(40)}${line}`).join('\n'));
  const regionsWith = (down: number) => {
    const lines = drawnPage(names.join('\n')).lines.map(line => ({ ...line, y: line.y - down }));
    return pageRegions(
      [...beside.lines, ...lines].toSorted((a, b) => b.y - a.y),
      beside,
    );
  };
  expect([5, 0].map(down => regionsWith(down).map(({ gutters }) => gutters.length))).toEqual([[1], [0]]);
});

test.each([
  ['short ones', (text: string) => [`${text}      1 250,00`]],
  [
    'several, of texts that go on below',
    (text: string) => [`${text}      10 167,76 € 5,5 % 1 635,66 € 21/01/27`, 'en une fois, apres le vote du budget'],
  ],
])('a text file keeps amounts beside what they are for: %s', (_, linesOf) => {
  const rows = column('Subvention de la commune a cette association', 8).flatMap(linesOf);
  const page = drawnPage(rows.join('\n'));
  const plain = linesInOrder(page.lines, page).map(({ segments }) => segments.map(({ text }) => text).join(' '));
  expect(plain).toEqual(rows.map(row => row.replace(/ {2,}/, ' ')));
});

test('an address on the right parts no rows of the table below it', () => {
  const address = ['Centre hospitalier de Saint-Brevin-les-Aulnes', 'Direction des finances et du mandatement'];
  const head = ['Tour Atlantique, 44000 Nantes', ...[...address, ...address].map(line => `${' '.repeat(45)}${line}`)];
  const rows = [
    'Ref.    Designation                       Quantite     Prix HT     TVA     Montant HT',
    '32388   Abonnement du site                       5      317,57    20 %       1 587,85',
    '84951   Consommation en heures pleines de nuit   1      218,50    20 %         218,50',
  ];
  const page = drawnPage([...head, 'Facture 10048504786', 'Emise le 26 juin 2026', ...rows].join('\n'));
  const plain = linesInOrder(page.lines, page).map(({ segments }) => segments.map(({ text }) => text).join(' '));
  expect(plain.slice(-3)).toEqual(rows.map(row => row.replace(/ {2,}/g, ' ')));
});

test('a mail whose addresses were taken out is no table', () => {
  const page = drawnPage(`
Jeanne Martin <                              > au service
mar. 3 nov. 2026, 09:12
Ma cliente, Mme                              , accepte votre
proposition de                               . Le greffe de
la ville reste                               ferme le lundi.`);
  expect(outline(page)[0]?.[0]).toMatch(/^Jeanne Martin <\s+> au service/);
});

test('a stamp above a table joins none of its columns', () => {
  const page = drawnPage(`
Facture 118             REÇU LE 17 DECEMBRE 2026
Article       Qté    Unité     Prix     Montant
Ciment         61    u        75,19    4 586,59
Sable           5    kg       20,00      100,00
Vis            12    u         1,50       18,00`);
  expect(outline(page)[0]?.[0]).toContain('Ciment | 61 | u | 75,19 | 4 586,59');
});

test('two headings close to each other join no columns, however many sums stand below', () => {
  const page = drawnPage(`
Article        Qté     Cours Valeur
Ciment          61     0,92   4 586,59
Sable            5     1,17     100,00
Vis             12     1,06      18,00
Port                             12,00
Remise                           -5,00
Total                         4 711,59`);
  expect(outline(page)[0]?.[0]).toContain('Ciment | 61 | 0,92 | 4 586,59');
});

test('headings on the left stand above the amounts on the right of their columns, also those of two lines', () => {
  const line = (y: number, ...texts: [text: string, x: number, width: number][]) => ({
    y,
    size: 9,
    bold: false,
    segments: texts.map(([text, x, width]) => ({ text, x, width })),
  });
  const rows = Array.from({ length: 15 }, (_, at) =>
    line(750 - 24 * at, ['Eaux du Val', 100, 48], ['19 342,13', 248, 40], ['10,0%', 311, 26], ['1 063,82', 379, 35]),
  );
  const lines = [
    line(785, ['Raison', 100, 30], ['Taux', 290, 21]),
    line(780, ['Montant HT', 206, 49], ['TVA', 339, 18]),
    line(775, ['sociale', 100, 32], ['TVA', 290, 18]),
    ...rows,
  ];
  expect(outline({ ...drawnPage(''), lines })[0]?.[0]).toMatch(/^Raison sociale \| Montant HT \| Taux\sTVA \| TVA \/ /);
});

test('a column is as wide as its heading, which may be wider than the amounts below it', () => {
  const rows = Array.from(
    { length: 11 },
    (_, index) => `Subvention ${index % 10}                        ${index % 10} %`,
  );
  const page = drawnPage([`Description     Part du montant total`, ...rows].join('\n'));
  const [item] = structureOf([page]).pages[0]?.items ?? [];
  const table = item?.kind === 'table' ? item.table : undefined;
  const heading = page.lines[0]?.segments[1];
  expect(table?.widths[1]).toBeGreaterThan(heading?.width ?? Infinity);
  expect(table?.rows[0]?.cells[1]?.indent ?? 0).toBeGreaterThanOrEqual(0);
});

test('a paragraph goes on over the end of a page, without its headers and footers', () => {
  const page = (number: number, text: string) =>
    drawnPage(
      `Commune de Saint-Aubin${'\n'.repeat(4)}${text}${'\n'.repeat(60 - text.split('\n').length)}Rapport 2023 - ${number}`,
    );
  const text =
    'La commune a poursuivi la modernisation de ses équipements et\nla rénovation de ses bâtiments, malgré la hausse du coût de ses';
  const structure = structureOf([page(4, text), page(5, 'achats. Elle en a tenu compte.')]);
  expect(structure).toMatchObject({
    header: [{ parts: ['Commune de Saint-Aubin'] }],
    footer: [{ parts: ['Rapport 2023 - ', { field: 'page' }] }],
    firstPage: 4,
  });
  expect(structure.pages.map(({ flowsOn, items }) => [!!flowsOn, items.flatMap(itemOutline)])).toEqual([
    [false, [`${text.replace('\n', ' ')} achats. Elle en a tenu compte.`]],
    [true, []],
  ]);
});

test('the names of columns that stand at the top of every page belong to the table below them, not to the header', () => {
  const page = (first: number) => {
    const rows = Array.from(
      { length: 20 },
      (_, index) => `21${first + index}     Photocopieur multifonction       1 891,5${index % 10}        239,16`,
    );
    return drawnPage(`Registre des biens

Numero   Designation                      Valeur brute      Dotation
${rows.join('\n')}${'\n'.repeat(40)}Syndicat du Vermois`);
  };
  const { header, pages } = structureOf([page(10), page(40)]);
  expect(header.map(({ parts }) => parts)).toEqual([['Registre des biens']]);
  const names = pages.flatMap(({ items }) => items.flatMap(itemOutline)).join('\n');
  expect(names.match(/Numero \| Designation \| Valeur brute \| Dotation/g)).toHaveLength(2);
});

test('a header in three parts stays one above a table that has its columns there', () => {
  const page = (number: number) => {
    const rows = Array.from(
      { length: 20 },
      (_, at) => `${number}${10 + at}      Depense ${at}             1 891,5${at % 10}`,
    );
    return drawnPage(`Lessy     Budget 2026           Page ${number}

Article   Libelle               Montant
${rows.join('\n')}`);
  };
  const { header, pages } = structureOf([page(1), page(2), page(3)]);
  expect(header).toHaveLength(1);
  const rows = pages.flatMap(({ items }) => items.flatMap(itemOutline)).join('\n');
  expect(rows).not.toContain('Budget');
  expect(rows.match(/Article \| Libelle \| Montant/g)).toHaveLength(3);
});

test('initials at the foot of pages keep their place there, and stand on no other page', () => {
  const text = '\n\n\n\n\nLa vente porte sur la pleine propriété du bien, que\nl’acquéreur reconnaît avoir visité.';
  const initials = { y: 40, size: 22, bold: false, segments: [{ text: 'H.D.', x: 470, width: 60 }] };
  const drawn = { rect: [470, 15, 560, 52] as const, file: latin1Bytes('') };
  const page = ({ lines, ...others }: DocxPage, isTyped: boolean) => ({
    ...{ ...others, images: [drawn] },
    lines: isTyped ? [...lines, initials] : lines,
  });
  const { footer, pages } = structureOf([true, true, false].map(isTyped => page(drawnPage(text), isTyped)));
  expect(footer).toEqual([]);
  const kinds = pages.map(({ items }) => items.map(item => ('place' in item && item.place.text) || item.kind));
  expect(kinds).toEqual([
    ['over', 'over', 'text'],
    ['over', 'over', 'text'],
    ['over', 'text'],
  ]);
});

test('annexes have headers of their own, be they one page long', () => {
  const page = (header: string) => {
    const drawn = drawnPage(`${header}${'\n'.repeat(6)}Le bailleur délivre les locaux en bon état d’usage.`);
    const [first, ...others] = drawn.lines as [DocxPage['lines'][number], ...DocxPage['lines']];
    return { ...drawn, lines: [{ ...first, size: 8 }, ...others] };
  };
  const names = ['Bail', 'Bail', 'Bail', 'Bail', 'Notice', 'Notice', 'État des lieux'];
  const { header, pages } = structureOf(names.map(page));
  expect(header.map(({ parts, on }) => [parts, on])).toEqual([
    [['Bail'], [0, 3]],
    [['Notice'], [4, 5]],
    [['État des lieux'], [6, 6]],
  ]);
  expect(pages.flatMap(({ items }) => items.flatMap(itemOutline)).join()).not.toMatch(/Bail|Notice|État/);
});

test('stamped numbers, which no header can show, stay on their pages', () => {
  const { header, pages } = structureOf(['000123', '000124'].map(number => drawnPage(`Pièce ${number}`)));
  expect([header, pages.map(({ items }) => items.flatMap(itemOutline))]).toEqual([
    [],
    [['Pièce 000123'], ['Pièce 000124']],
  ]);
});

test('tagged tables keep their cells, and text beside them stays text', () => {
  const cell = (row: number, column: number, more: Partial<CellPlace> = {}): CellPlace => ({
    table: 'T',
    row,
    column,
    span: 1,
    header: row === 0,
    columns: 3,
    ...more,
  });
  const page = drawnPage(`
Année 2023      Total
Recettes  12,50    9,00   voir p. 3`);
  const [top, bottom] = page.lines;
  for (const [segment, place] of [
    [top?.segments[0], cell(0, 0, { span: 2 })],
    [top?.segments[1], cell(0, 2)],
    [bottom?.segments[0], cell(1, 0)],
    [bottom?.segments[2], cell(1, 2)],
  ] as const)
    if (segment) segment.cell = place;
  const [item] = structureOf([page]).pages[0]?.items ?? [];
  expect(item).toMatchObject({
    table: {
      columns: 3,
      rows: [{ header: true, cells: [{ span: 2 }, { span: 1 }] }, { cells: [{}, { runs: [] }, {}] }],
    },
  });
  expect(outline(page)).toEqual([['Année 2023 | Total / Recettes |  | 9,00', '12,50\tvoir p. 3']]);
});

test('a tagged table keeps its columns where the tags leave out empty cells', () => {
  const page = drawnPage(`
Objet     Service    Montant
Peinture              830,00
Chaises   Écoles      95,50
Tables    Mairie`);
  for (const [row, { segments }] of page.lines.entries())
    for (const [column, segment] of segments.entries())
      segment.cell = { table: 'T', row, column, span: 1, header: row === 0, columns: 3 };
  expect(outline(page)).toEqual([
    ['Objet | Service | Montant / Peinture |  | 830,00 / Chaises | Écoles | 95,50 / Tables | Mairie | '],
  ]);
});

test('the total of a tagged table that alone goes over to the next page stands in its columns, and is seen', () => {
  const pages = [
    'Art.   Libellé    Voté       Payé\n6011   Énergie    1500,00    1200,00',
    '       Total      4000,00    3400,00',
  ].map(text => drawnPage(text));
  for (const [row, { segments }] of pages.flatMap(({ lines }) => lines).entries())
    for (const [column, segment] of segments.entries())
      segment.cell = { table: 'T', row, column, span: 1, header: row === 0, columns: 4 };
  expect(outline(...pages)[1]).toEqual([' | Total | 4000,00 | 3400,00']);

  // Nothing tells the columns of a page by itself.
  const [item] = structureOf(pages.slice(1)).pages[0]?.items ?? [];
  const { widths = [], rows = [] } = item?.kind === 'table' ? item.table : {};
  for (const [column, { indent = 0 }] of rows[0]?.cells.entries() ?? [])
    expect(indent).toBeLessThan(widths[column] ?? 0);
  expect(rows).toHaveLength(1);
});

/** Each line is a row, or all of them are one; `first` is the column of the first stretch, which may stand beside the table. */
function inDrawnTable(page: DocxPage, xs: number[], ys: number[]): DocxPage {
  const columns = xs.length - 1;
  const cells = ys
    .slice(1)
    .flatMap((_, row) =>
      xs.slice(1).map((_, column) => ({ table: 'T' as const, row, column, span: 1, down: 1, header: false, columns })),
    );
  for (const { y, segments } of page.lines)
    for (const segment of segments) {
      const row = ys.findLastIndex(edge => edge > y);
      const column = xs.findLastIndex(edge => edge <= segment.x);
      const cell = cells.find(cell => cell.row === row && cell.column === column);
      if (cell) segment.cell = cell;
    }
  return { ...page, drawnTables: [{ table: 'T', xs, ys, cells }] };
}

test('two rooms of a plan that no line parts stand as far from each other in Word, not in lines that tall', () => {
  const page = drawnPage(`Séjour      Chambre${'\n'.repeat(10)}            Dégagement`);
  const [item] = structureOf([inDrawnTable(page, [48, 105, 180], [815, 670])]).pages[0]?.items ?? [];
  const [, cell] = (item?.kind === 'table' && item.table.rows[0]?.cells) || [];
  expect(textOf(cell?.runs ?? [])).toBe(`Chambre${'\n'.repeat(10)}Dégagement`);
  expect(cell?.pitch).toBeCloseTo(1.2);
});

test('labels beside the boxes of a form stand in their rows, without a border', () => {
  const page = drawnPage('Salaires ...   1   250,00\nIntérêts ...   2   310,00');
  const form = inDrawnTable(page, [120, 138, 180], [810, 797, 785]);
  expect(outline(form)).toEqual([['Salaires ... | 1 | 250,00 / Intérêts ... | 2 | 310,00']]);
  const [item] = structureOf([form]).pages[0]?.items ?? [];
  expect(item).toMatchObject({
    table: { rows: [{ cells: [{ open: ['top', 'left', 'bottom', 'right'] }, {}, {}] }, {}] },
  });
});

test.each([
  ['below its heading', [800, 784, 736], [undefined, 'bottom', 'top,bottom', 'top,bottom', 'top']],
  ['above its total', [800, 748, 736], ['bottom', 'top,bottom', 'top,bottom', 'top', undefined]],
])('amounts stay beside their names in a table that has level lines only %s', (_, ys, open) => {
  const page = drawnPage(`
Rubrique               Base        Montant
Salaire de base      151,67       1 947,44
Heures                 6,00          96,30
Prime                  1,00          58,42
Total                158,67       2 102,16`);
  const table = inDrawnTable(page, [50, 150, 220, 320], ys);
  const rows = page.lines.map(({ segments }) => segments.map(({ text }) => text).join(' | '));
  expect(outline(table)).toEqual([[rows.join(' / ')]]);
  const [item] = structureOf([table]).pages[0]?.items ?? [];
  const cells = (item?.kind === 'table' && item.table.rows.map(({ cells }) => cells[0])) || [];
  expect(cells.map(cell => cell?.open?.join())).toEqual(open);
});

test('of two long names below each other in a drawn table, each keeps its amounts', () => {
  const page = drawnPage(`
Libellé                  Prix       Montant
Honoraires Orange      492,22     78 139,71
Transport Martin       906,09         52,05
de la chaudière
Assurance               38,32         66,86`);
  expect(outline(inDrawnTable(page, [48, 150, 215, 290], [812, 785, 730]))).toEqual([
    [
      [
        'Libellé | Prix | Montant',
        'Honoraires Orange | 492,22 | 78 139,71',
        'Transport Martin de la chaudière | 906,09 | 52,05',
        'Assurance | 38,32 | 66,86',
      ].join(' / '),
    ],
  ]);
});

test('a total and its tax, between which a scan shows no line, are two rows', () => {
  const page = drawnPage(`
Cartouches     1 512,35
Total HT       3 289,46 €
TVA 20 %         657,89 €`);
  expect(outline(inDrawnTable(page, [48, 120, 210], [812, 787, 750]))).toEqual([
    ['Cartouches | 1 512,35 / Total HT | 3 289,46 € / TVA 20 % | 657,89 €'],
  ]);
});

test.each([
  [
    'a clause beside its days',
    `
Les pièces sont remises     01/02/2026
dans les délais fixés       15/03/2026
par le conseil.             30/04/2026`,
    'Les pièces sont remises dans les délais fixés par le conseil. | 01/02/2026\n15/03/2026\n30/04/2026',
  ],
  [
    'a name beside its phone numbers',
    `
Klein                       03 88 22 33 44
                            06 55 66 77 88
                            03 88 22 33 45`,
    'Klein | 03 88 22 33 44\n06 55 66 77 88\n03 88 22 33 45',
  ],
])('%s stays whole in a drawn table', (_, drawn, cells) => {
  expect(outline(inDrawnTable(drawnPage(drawn), [48, 174, 280], [812, 736]))).toEqual([[cells]]);
});

test.each([
  ['Estimat', 'e', 'Estimate'],
  ['$169,92', '3', '$169,923'],
  ['Recette', 'totale', 'Recette totale'],
])('in a narrow cell, “%s” and “%s” are “%s”', (first, second, whole) => {
  const page = inDrawnTable(drawnPage(`${first}  2023\n${second}`), [50, 88, 115], [810, 780]);
  page.lines.push(...drawnPage('\n\n\n\nThis is an estimate.').lines);
  expect(outline(page)[0]?.[0]).toBe(`${whole} | 2023`);
});

test('columns of text whose lines stand at other heights are no rows', () => {
  const [two, third] = ['512 Bath 14810      568 Reno 89520      ', '619 Troy 36193'];
  const page = drawnPage([two + third, ...Array(8).fill(two)].join('\n'));
  const beside = drawnPage(
    Array(8)
      .fill(' '.repeat(two.length) + third)
      .join('\n'),
  );
  const lines = [...page.lines, ...beside.lines.map(line => ({ ...line, y: line.y - 17 }))];
  const [item] = structureOf([{ ...page, lines: lines.toSorted((a, b) => b.y - a.y) }]).pages[0]?.items ?? [];
  expect(item?.kind === 'table' && item.table.rows.map(({ cells }) => cells.length)).toEqual([3]);
});

test('white text shows on its fill only', () => {
  const page = drawnPage('Poste      Budget      Total\nEau         12,00      12,00', {
    shades: [{ rect: [40, 790, 90, 812], color: '1F4E79' }],
  });
  for (const line of page.lines) line.color = 'FFFFFF';
  const [item] = structureOf([page]).pages[0]?.items ?? [];
  const [first, second] = (item?.kind === 'table' && item.table.rows[0]?.cells) || [];
  expect(first).toMatchObject({ shade: '1F4E79', runs: [{ color: 'FFFFFF' }] });
  expect(second?.runs[0]?.color).toBeUndefined();
});

test('a chart has its labels, and what the user calls a table is one', () => {
  const page = drawnPage(`
Nord   Sud

Nom
Prénom

Le texte reste du texte.`);
  const image = { rect: [40, 770, 200, 815] as const, file: new Uint8Array() };
  expect(outline({ ...page, images: [image], graphics: [image.rect], tables: [[40, 735, 200, 769]] }).flat()).toEqual([
    'image Nord Sud',
    'Nom / Prénom',
    'Le texte reste du texte.',
  ]);
});

test('a pleading loses its line numbers, and its parties stand in a table', () => {
  const texts = [
    'POUR : la commune',
    'Contre : la société Dupont',
    'Plaise au tribunal',
    'de constater les faits',
    'et de les juger',
  ];
  const page = drawnPage(texts.map((text, index) => `${index + 1}     ${text}`).join('\n'));
  const { pages, found } = stripLineNumbers([page, drawnPage('1    un seul numéro')]);
  expect(found).toBe(1);
  expect(outline(...markParties(pages))).toEqual([
    ['POUR | la commune / Contre | la société Dupont', 'Plaise au tribunal de constater les faits et de les juger'],
    ['1\tun seul numéro'],
  ]);
});

test('lists stand in lists, a signature keeps its lines, and nothing stands for unknown letters', () => {
  const page = drawnPage(`
Les pièces à joindre sont à déposer à la mairie avant la fin du mois :
• une demande
    • signée
    • datée
• un plan \ufffd\ufffd
                                                              Le maire,
                                                          Jeanne Dupont`);
  const [first] = structureOf([page]).pages;
  const paragraphs = first?.items.flatMap(item => (item.kind === 'text' ? item.paragraphs : [])) ?? [];
  expect(paragraphs.slice(1).map(({ runs, level = 0, align }) => [textOf(runs).trim(), level, align])).toEqual([
    ['une demande', 0, undefined],
    ['signée', 1, undefined],
    ['datée', 1, undefined],
    ['un plan', 0, undefined],
    ['Le maire,', 0, 'right'],
    ['Jeanne Dupont', 0, 'right'],
  ]);
});

test('each numbered item says what is printed, also where some were typed into a tagged list', () => {
  const page = drawnPage(`
Le locataire doit :
   payer le loyer
2. respecter le voisinage
   entretenir les lieux
   assurer le logement
   au plus tard demain
   rendre les clés`);
  const labels = [undefined, '1.', undefined, '3.', '5.', '', 'II bis'];
  const lines = page.lines.map((line, index): DocxPage['lines'][number] => {
    const label = labels[index];
    const element = `${index - Number(label === '')}`;
    return label === undefined ? line : { ...line, tag: { role: 'ol', element, list: 'L', label } };
  });
  const [first] = structureOf([{ ...page, lines }]).pages;
  const items = first?.items.flatMap(item => (item.kind === 'text' ? item.paragraphs : [])) ?? [];
  expect(items.map(({ list, label, count, runs }) => [list, label, count?.number, textOf(runs)])).toEqual([
    [undefined, undefined, undefined, 'Le locataire doit :'],
    ['list 0', '1.', 1, 'payer le loyer'],
    ['list 0', '2.', 2, 'respecter le voisinage'],
    ['list 0', '3.', 3, 'entretenir les lieux'],
    ['list 1', '5.', 5, 'assurer le logement au plus tard demain'],
    ['L', 'II bis', undefined, 'rendre les clés'],
  ]);
});

test('a header is that of landscape pages too, with its stretches where they stand', () => {
  const upright = drawnPage(`Commune${' '.repeat(80)}Page 1\n\n\n\n\n\n\n\n\nUn`);
  const lying = drawnPage(`Commune${' '.repeat(120)}Page 2\n\n\n\n\n\n\n\n\nDeux`);
  const lines = lying.lines.map(line => ({ ...line, y: line.y - 280 }));
  const { header, pages } = structureOf([upright, { ...lying, width: 842, height: 595, lines }]);
  expect(header.map(({ parts }) => parts)).toEqual([['Commune\t\tPage ', { field: 'page' }]]);
  expect(pages.flatMap(({ items }) => items.flatMap(itemOutline))).toEqual(['Un', 'Deux']);
});

test('the sizes of a title page leave no gap between the levels of headings', () => {
  const sized = (text: string, size: number) => ({ ...drawnPage(`\n\n\n\n\n\n\n\n\n${text}`).lines[0], size });
  const parts = [
    ['Rapport', 26],
    ['Sous-titre', 14],
    ['Contexte', 16],
    ['Rappel', 13],
    ['Analyse', 16],
    ['Lots', 13],
  ] as const;
  const text = 'Le conseil municipal a voté les crédits nécessaires aux travaux de la commune.';
  const pages = parts.map(([title, size]) => {
    const page = drawnPage(`\n\n\n\n\n\n\n\n\n\n\n\n\n${text}\n\n\n${text}`);
    return { ...page, lines: [sized(title, size) as DocxPage['lines'][number], ...page.lines] };
  });
  const roles = outline(...pages).flatMap(items => items.filter(item => /^h\d/.test(item)));
  expect(roles).toEqual(['h1: Rapport', 'h2: Sous-titre', 'h2: Contexte', 'h3: Rappel', 'h2: Analyse', 'h3: Lots']);
});

/** With so many times the room between its lines. */
const spaced = (page: DocxPage, times: number): DocxPage => ({
  ...page,
  lines: page.lines.map(line => ({ ...line, y: 800 - times * (800 - line.y) })),
});

test('a text with wide spacing is one paragraph, be it the only one', () => {
  const text = `
Le conseil municipal a voté les crédits nécessaires, et en informera
les habitants de la commune.`;
  expect(outline(spaced(drawnPage(text), 1.9))).toEqual([[text.trim().replace('\n', ' ')]]);
  const names = ['Execute', 'a', 'b', 'c'];
  expect(outline(spaced(drawnPage(names.join('\n')), 1.9))).toEqual([names]);
});

test('cells keep all their lines, however wide the spacing of these is', () => {
  const page = drawnPage(`
2010–2012      Assistante du directeur des services. Elle a préparé
               les réunions du conseil.

2012–2014      Comptable de la commune. Elle a suivi les dépenses
               des écoles et des crèches.

2014–2016      Secrétaire de mairie, chargée de tenir les registres
               de la population.`);
  const tight = page.lines.map((line, at) => ({ ...line, y: line.y + 4 * Math.floor(at / 2) }));
  const [[table = ''] = []] = outline(spaced({ ...page, lines: tight }, 1.7));
  expect(table.split(' / ')).toEqual([
    '2010–2012 | Assistante du directeur des services. Elle a préparé les réunions du conseil.',
    '2012–2014 | Comptable de la commune. Elle a suivi les dépenses des écoles et des crèches.',
    '2014–2016 | Secrétaire de mairie, chargée de tenir les registres de la population.',
  ]);
});

test('an address on the right below the sender’s keeps its lines, and its place above the text', () => {
  const lines = ['Mairie de Saint-Aubin', '12 place de la République', '35140 Saint-Aubin'];
  const address = ['Madame Claire Fontaine', '118 rue des Tilleuls', '49000 Angers'];
  const below = ['Objet : votre demande', 'Madame,', 'Votre demande a été reçue.'];
  const page = drawnPage([...lines, ...address.map(line => ' '.repeat(55) + line), ...below].join('\n'));
  expect(outline(page)).toEqual([[...lines, ...address, ...below]]);
});

test('the amounts of an invoice stay beside their items below two addresses', () => {
  const rows = ['Désignation | Qté | Prix HT | Total HT', 'Terreau | 11 | 212,28 € | 2 335,08 €'];
  const page = drawnPage(`
Mairie de Saint-Aubin                              Madame Claire Fontaine
12 place de la République                          118 rue des Tilleuls
35140 Saint-Aubin                                  49000 Angers
Téléphone : 02 41 83 30 00
Facture 2027-106
Date : 19/03/2027

Désignation                                      Qté     Prix HT     Total HT
Terreau                                           11    212,28 €   2 335,08 €
Ramettes                                          39    268,05 €  10 453,95 €
Transport                                          6     98,12 €     588,72 €`);
  expect(outline(page)[1]?.[0]?.split(' / ').slice(0, 2)).toEqual(rows);
});

test('dots lead to an amount, or over the rest of a line that is to be filled in', () => {
  const line = (name: string, amount = '') => `${name} ${'.'.repeat(60 - name.length - amount.length)}${amount}`;
  const page = drawnPage([line('Nom :'), line('Salaires', '1 234,56 €'), line('Pensions', '89,00 €')].join('\n'));
  expect(outline(page)).toEqual([['Nom :\t', 'Salaires\t1 234,56 €', 'Pensions\t89,00 €']]);
});

test('a number at the beginning of a line is no item, unless another one follows', () => {
  const text =
    'Le conseil municipal a voté les crédits selon les règles de l’article\n4. Le maire en informera les habitants.';
  expect(outline(drawnPage(text))).toEqual([[text.replace('\n', ' ')]]);
});

test('a header below a wide margin is one, and the text goes on with a name after it', () => {
  const page = (text: string) => drawnPage(`${'\n'.repeat(6)}Commune de Saint-Aubin\n\n\n${text}`);
  const first =
    'La commune a poursuivi la rénovation des écoles de la rue de la\nRépublique, et celle de ses bâtiments dans la rue Louis';
  const { header, pages } = structureOf([
    page(first),
    page('Pasteur. Elle en a tenu compte dans le budget de cette année.'),
  ]);
  expect(header.map(({ parts }) => parts)).toEqual([['Commune de Saint-Aubin']]);
  expect(pages.flatMap(({ items }) => items.flatMap(itemOutline))).toHaveLength(1);
});
