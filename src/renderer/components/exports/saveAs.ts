import type { FileFilter } from '../../../bridge/files';
import { t } from '../../i18n';
import { baseName } from '../../state/document/document';
import { authorRights } from '../../state/document/protection';
import { loadOfficeSettings, type OfficeFormat } from '../../state/exports/officeExport';
import { settingsFor } from '../../state/exports/wordExport';
import { loadWordPerfectSettings } from '../../state/exports/wordPerfect';
import { setNotice, setStatus } from '../../state/frame/status';
import { finishForSave } from '../../state/typing/typing';
import type { AppWindow } from '../../window/appWindow';
import { reasonToRefuse, save, tellNotSaved } from '../files/saving/save';
import { chooseTarget, type Target } from '../files/saving/target';
import { exportOffice } from './exportOffice';
import { exportText } from './exportText';
import { FILE_TYPES } from './fileTypes';
import { extensionOf } from './saveOutput';
import { exportWordPerfect } from './wordPerfect/exportWordPerfect';

type Extension = keyof typeof FILE_TYPES;

const asText = (kind: 'word' | 'text') => (app: AppWindow, target: Target) =>
  exportText(app, kind, { ...settingsFor(kind), open: false }, target);

const asOffice = (format: OfficeFormat, openXps?: boolean) => (app: AppWindow, target: Target) => {
  const settings = loadOfficeSettings(format);
  return exportOffice(app, format, { ...settings, openXps: !!openXps, open: false, others: [] }, target);
};

const asWordPerfect = (extension: 'rtf' | 'wpd') => (app: AppWindow, target: Target) =>
  exportWordPerfect(app, extension, { ...loadWordPerfectSettings(), open: false }, target);

/** With the settings that the dialogs of these exports have stored. */
const EXPORTS: Readonly<Partial<Record<Extension, (app: AppWindow, target: Target) => Promise<unknown>>>> = {
  docx: asText('word'),
  doc: asText('word'),
  txt: asText('text'),
  xlsx: asOffice('excel'),
  xls: asOffice('excel'),
  pptx: asOffice('powerpoint'),
  xps: asOffice('xps'),
  oxps: asOffice('xps', true),
  rtf: asWordPerfect('rtf'),
  wpd: asWordPerfect('wpd'),
};

const PDF: FileFilter = { name: t('Documents PDF'), extensions: ['pdf'] };

/** Writes the document to another file, which becomes its own; or a copy of it in another format. */
export async function saveAs(app: AppWindow) {
  let target: Target | undefined;
  await app.run(t('enregistrement'), async app => {
    await finishForSave(app);
    const refusal = reasonToRefuse(app);
    if (refusal) return setStatus(app, refusal);
    target = await chooseTarget(app, undefined, [PDF, ...(await otherTypes(app))]);
  });
  if (!target) return tellNotSaved(app);
  const other = otherFormat(app, target.location);
  const extension = other ?? extensionOf(target.location);
  if (extension === 'pdf') return save(app, 'saveAs', { target });

  const { copying, printing } = app.get(authorRights);
  if (other === 'doc' || other === 'xls')
    setNotice(app, t('Ni Microsoft Office ni LibreOffice ne sont installés sur ce poste : format 97-2003 impossible.'));
  else if (other || !Object.hasOwn(EXPORTS, extension)) {
    setNotice(
      app,
      t(
        'Enregistrer sous : le format « .{ext} » n’est pas proposé (PDF, Word, Excel, PowerPoint, RTF, WordPerfect, XPS, OpenXPS ou texte).',
        { ext: extension },
      ),
    );
  } else if (copying && printing) await EXPORTS[extension as Extension]?.(app, target);
  else
    setNotice(
      app,
      t(
        'Enregistrement sous ce format impossible : l’auteur de ce document interdit la copie ou l’impression de son contenu.',
      ),
    );
}

const NOT_OFFERED = /\.(docm?|dotx|odt|xls[bm]?|ods|csv|ppt|odp|html?|epub|md)\.pdf$/i;

/** Who types "rapport.odt" gets "rapport.odt.pdf" from the dialog, and wants no PDF. */
function otherFormat(app: AppWindow, location: string) {
  const typed = NOT_OFFERED.exec(location)?.[1]?.toLowerCase();
  return app.get(baseName).toLowerCase().endsWith(`.${typed}`) ? undefined : typed;
}

/** The formats of Office 97 need an office suite. */
async function otherTypes(app: AppWindow) {
  const { doc, xls, ...always } = FILE_TYPES;
  return Object.values((await app.platform.office.converter()) ? FILE_TYPES : always);
}
