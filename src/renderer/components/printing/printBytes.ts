import { isProtected } from '../../../core/protection/security';
import { t } from '../../i18n';
import { passwordsOf } from '../../pdf/buildDocument';
import type { Sheets } from '../../pdf/printing/sheetMaker';
import { documentState } from '../../state/document';
import type { AppWindow } from '../../window/appWindow';
import { sheetMakerFor } from './keptDocument';
import type { PrintChoice } from './printChoice';

interface SheetChoices {
  /** Only so many faces are written. */
  first?: number;
  /** As the document is: for what leaves the program. */
  secured?: boolean;
  signal?: AbortSignal;
}

/** The PDF of what is printed, a page for each face. */
export async function printBytes(
  app: AppWindow,
  { pages, comments, fieldsOnly = false, dpi, direct, ...layout }: PrintChoice,
  { first, secured, signal }: SheetChoices = {},
): Promise<Sheets> {
  const protection = secured ? protectionOf(app) : undefined;
  const maker = await sheetMakerFor(app, pages);
  signal?.throwIfAborted();
  return maker.make({ layout, comments, fieldsOnly, first, protection });
}

function protectionOf(app: AppWindow) {
  const { extras, sources } = app.get(documentState);
  const { security, certificates } = extras;
  // Never in the clear instead.
  if (certificates) throw new Error(t('Chiffrement par certificat non disponible ici.'));
  return isProtected(security) ? { security, passwords: [...passwordsOf(sources).values()] } : undefined;
}
