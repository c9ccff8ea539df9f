import { formOf } from '../../forms/file/fieldTree';
import { t } from '../../i18n';
import { deleteEntries, entryAt, flagAt } from '../../pdf/objects';
import type { PDFDocument } from '../../pdf/pdflib';
import { rulesOf } from './rule';

export const formRules = [
  rulesOf<PDFDocument>(
    ({ doc }) => [doc],
    [
      {
        line: 'forms',
        asked: { 'A-1': '6.9', 'A-2': '6.4.1', 'A-3': '6.4.1', 'A-4': '6.4.1' },
        isKept: doc => !flagAt(formOf(doc), 'NeedAppearances'),
        mend(doc) {
          deleteEntries(formOf(doc), 'NeedAppearances');
          return true;
        },
        says: () => t('Le formulaire laisse aux lecteurs le soin de dessiner ses réponses.'),
      },
      {
        line: 'forms',
        asked: { 'A-2': '6.4.2', 'A-3': '6.4.2', 'A-4': '6.4.2' },
        isKept: doc => !entryAt(formOf(doc), 'XFA') && !entryAt(doc.catalog, 'NeedsRendering'),
        mend(doc) {
          deleteEntries(formOf(doc), 'XFA');
          deleteEntries(doc.catalog, 'NeedsRendering');
          return true;
        },
        says: () => t('Formulaire XFA : seuls quelques lecteurs savent l’afficher.'),
      },
    ],
  ),
];
