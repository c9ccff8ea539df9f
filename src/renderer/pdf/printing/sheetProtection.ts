import type { DocumentExtras } from '../../../core/document/extras';
import type { Pages } from '../../../core/document/pageList';
import type { Protection } from '../../../core/protection/saveProtected';
import { type DocumentSecurity, isProtected, settingsOf } from '../../../core/protection/security';
import { t } from '../../i18n';
import { encryptionOfDocument } from '../../state/document/encryption';
import type { AppWindow } from '../../window/appWindow';
import { passwordsOf } from '../building/buildDocument';
import { damagedNotice } from '../building/joinable';
import type { DocumentSource } from '../opening/source';

/** Of a file with sheets that show these pages of a document: the same as that has. Nothing when anyone may open it. */
export async function sheetProtection(
  app: Pick<AppWindow, 'platform'>,
  { extras, sources }: { extras: DocumentExtras; sources: readonly DocumentSource[] },
  pages: Pages,
): Promise<Protection | undefined> {
  const security = await encryptionOfDocument(app, extras);
  // Pages that came from another file keep the restrictions of its author.
  const origins = new Set(pages.map(({ sourceId }) => sourceId));
  const printed = sources.filter(({ id }) => origins.has(id));
  for (const source of printed) {
    // The file's encryption could not be read here, and so not be written again.
    if (source.damaged && !source.security && (await source.pdf.getPermissions()))
      throw new Error(damagedNotice(source));
  }
  const restricted = printed.filter(({ rights }) => rights);
  const wanted = new Map(
    [security, ...restricted.map(source => source.security)].flatMap(each =>
      isProtected(each) && protectsSheets(each) ? [[settingsOf(each), each] as const] : [],
    ),
  );
  const [first, ...others] = wanted.values();
  if (others.length)
    throw new Error(
      t(
        'Ces pages viennent de fichiers protégés de façons différentes : ouvrez ces fichiers séparément pour enregistrer leurs feuilles.',
      ),
    );
  return first && { security: first, passwords: [...passwordsOf(sources).values()] };
}

/** Whether a protection says something of sheets, which have no attachments. */
const protectsSheets = ({ scope, permissions }: DocumentSecurity) =>
  scope !== 'attachments' || Object.values(permissions).includes(false);
