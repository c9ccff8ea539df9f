/*
 * Finds and removes what PDF/A-2, A-3 and A-4 refuse in the way a document is shown: slide shows,
 * demands on the reader and pages that unfold in steps. One set looks at the document, the other
 * at each page. Each mend deletes the very entry that its isKept looks for.
 */
import { t } from '../../i18n';
import { deleteEntries, dictAt, entryAt } from '../../pdf/objects';
import type { PDFDict, PDFDocument, PDFPage } from '../../pdf/pdflib';
import { rulesOf } from './rule';
import { shownList } from './shownList';

const namesOf = ({ catalog }: PDFDocument): PDFDict | undefined => dictAt(catalog, 'Names');

/** What a document may ask of the programs that show it. */
export const readerRules = [
  rulesOf<PDFDocument>(
    ({ doc }) => [doc],
    [
      {
        line: 'content',
        asked: { 'A-2': '6.10', 'A-3': '6.10', 'A-4': '6.11' },
        isKept: doc => !entryAt(namesOf(doc), 'AlternatePresentations'),
        mend(doc) {
          // mend runs only for subjects that failed isKept, so the Names dictionary exists here.
          // Its other entries stay.
          deleteEntries(namesOf(doc), 'AlternatePresentations');
          return true;
        },
        says: () => t('Le document contient un diaporama, que la norme n’admet pas.'),
      },
      {
        line: 'file',
        asked: { 'A-2': '6.11', 'A-3': '6.11', 'A-4': '6.12' },
        isKept: ({ catalog }) => !entryAt(catalog, 'Requirements'),
        mend({ catalog }) {
          deleteEntries(catalog, 'Requirements');
          return true;
        },
        says: () => t('Le document exige de son lecteur des fonctions que la norme n’admet pas.'),
      },
    ],
  ),
  rulesOf<PDFPage>(
    ({ doc }) => doc.getPages(),
    [
      {
        line: 'content',
        asked: { 'A-2': '6.10', 'A-3': '6.10', 'A-4': '6.11' },
        isKept: ({ node }) => !entryAt(node, 'PresSteps'),
        mend({ node }) {
          deleteEntries(node, 'PresSteps');
          return true;
        },
        // Counted from 1, as shownList joins only whole numbers without a leading zero into
        // ranges.
        nameOf: page => String(page.doc.getPages().indexOf(page) + 1),
        says: pages => t('Des pages se dévoilent en plusieurs étapes (page(s) {pages}).', { pages: shownList(pages) }),
      },
    ],
  ),
];
