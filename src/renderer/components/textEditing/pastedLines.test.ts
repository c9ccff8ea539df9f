import { expect, test } from 'vitest';
import { joinLines } from './pastedLines';

/** As they are copied from a deed. « ¶ » ends a paragraph of it. */
test.each([
  [
    'a clause with its heading',
    `Article 8 – Servitudes¶
Le vendeur déclare qu’il n’a créé ni laissé créer aucune servitude, à
l’exception d’un droit de passage à pied au profit de la parcelle AK 213,
appartenant à Madame Yvonne PUECH, établi par acte du règlement
2016/1103 du 3 mai 1962.¶
L’acquéreur souffrira les servitudes passives, apparentes ou occultes,
continues ou discontinues, et profitera de celles qui sont actives, s’il en existe.`,
  ],
  [
    'items of a list',
    `Les futurs époux conviennent de ce qui suit, sans distinguer entre les biens :¶
1.2 À la dissolution du régime, chacun des époux aura le droit de
participer pour moitié en valeur aux acquêts nets ;¶
1.3 Le droit de participer aux acquêts est incessible tant que le
régime matrimonial n’est pas dissous ;¶
– les meubles ;¶
– les comptes de la banque.`,
  ],
  [
    'a part of a line and the next',
    'domicile de Maître\nÉmile VIALA, notaire à Lodève, qui en a dressé acte le 21 avril 1989',
  ],
  [
    'a list without marks',
    `Documents à fournir¶
pièce d’identité en cours de validité¶
justificatif de domicile de moins de trois mois¶
avis d’imposition¶
relevé d’identité bancaire`,
  ],
  ['cells of a column', 'loyer annuel¶\ncharges locatives¶\ntaxe foncière'],
  [
    'clauses that come behind another one',
    `¶
Le preneur reçoit gratuitement, chaque trimestre, une classe d’école pour une démonstration d’une heure.¶
Les déchets sont portés à la déchetterie.¶
L’enseigne reste en place.¶
`,
  ],
  ['the rest of a clause that comes behind a title', '¶\nle preneur, qui reçoit gratuitement une classe\nd’école'],
  ['an address', 'Monsieur Jean DUPONT¶\n12 rue de la Paix¶\nbâtiment B¶\n75002 Paris'],
  [
    'what a mail answers',
    `> Je vous confirme notre rendez-vous de mardi prochain à 10 h dans nos¶
> locaux de la rue de la Paix. Merci de vous munir de votre pièce¶
> d’identité.`,
  ],
  ['single words', 'pommes¶\npoires¶\ncerises'],
  ['rows of a table', 'pommes\tdeux¶\npoires rouges\ttrois'],
  ['an empty line', 'Fait à Lodève, en deux originaux, le jour dit.¶\n¶\nLe vendeur'],
])('%s', (_, copied) => {
  const text = copied.replaceAll('¶', '');
  const paragraphs = copied.replace(/([^¶])\n/g, '$1 ').replaceAll('¶', '');
  expect(joinLines(text)).toBe(paragraphs);
});
