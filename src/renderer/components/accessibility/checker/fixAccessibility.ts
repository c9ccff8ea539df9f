/*
 * Carries out the fix of one result. Some fixes only lead the user to another place; the rest
 * change the document's extras or turn tagging on, and need the right to modify. The order
 * matters: the leading ones return before that right is asked for, and a denial is thrown so that
 * the caller can show it.
 */
import type { FixKey } from '../../../../core/checker/checkResult';
import type { DocumentInfo } from '../../../../core/document/extras';
import { locale, t } from '../../../i18n';
import { baseName } from '../../../state/document/document';
import { authorRights, deniedNotice } from '../../../state/document/protection';
import { panelState } from '../../../state/frame/panels';
import { setStatus } from '../../../state/frame/status';
import type { AppWindow } from '../../../window/appWindow';
import { enableTagging } from '../enableTagging';
import { checkerUi } from './checkerUi';

export async function fixAccessibility(app: AppWindow, fix: FixKey, language = locale): Promise<void> {
  if (fix === 'altText') return app.set(checkerUi, { altTexts: true });
  if (fix === 'bookmarks' || fix === 'ocr') {
    // The rest happens in the window, so the results make way for it.
    app.set(checkerUi, { results: false });
    if (fix === 'bookmarks') app.set(panelState, { open: 'bookmarks' });
    else setStatus(app, t('Pages numérisées : Traitement avancé › Reconnaître le texte (OCR), puis revérifiez.'));
    return;
  }
  // The status bar lies behind the dialog.
  if (app.get(authorRights).modificationDenied) throw new Error(deniedNotice(t('Modification du document')));
  // Both are mended by tagging; the success is told only if `enableTagging` answers true.
  if (fix === 'tag' || fix === 'tooltips') {
    if (await enableTagging(app))
      setStatus(
        app,
        t('Document balisé à l’enregistrement : titres, paragraphes, tableaux, listes, figures, liens et champs.'),
      );
  } else if (fix === 'fonts') app.doc.updateExtras(extras => ({ ...extras, embedFonts: true }));
  else if (fix === 'title') changeInfo(app, info => ({ title: info.title.trim() || app.get(baseName) }));
  else if (fix === 'language') changeInfo(app, () => ({ language }));
  else changeInfo(app, () => ({ displayTitle: true }));
}

/**
 * Only the fields returned by `change` are replaced, so setting the language keeps the title. A
 * title of mere spaces gives way to the file's base name, while « Plan » stays.
 */
const changeInfo = (app: AppWindow, change: (info: DocumentInfo) => Partial<DocumentInfo>) =>
  app.doc.updateExtras(extras => ({ ...extras, info: { ...extras.info, ...change(extras.info) } }));
