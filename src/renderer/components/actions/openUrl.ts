/*
 * Opens a web address outside the editor, after a question when the user's options ask for one.
 * The address shown in the question is the very one that is opened.
 */
import { plainAddress } from '../../../shared/plainAddress';
import { t } from '../../i18n';
import { describeLoadError } from '../../pdf/opening/describeLoadError';
import { loadDocOptions } from '../../state/files/docOptions';
import { setNotice } from '../../state/frame/status';
import type { AppWindow } from '../../window/appWindow';
import { askConfirm } from '../kit/dialogs/prompts';

export const mayOpen = (title: string, ...paragraphs: string[]) =>
  askConfirm({ title, message: paragraphs.join('\n\n'), confirm: t('Ouvrir') });

/** Answers whether the user wants it. */
export async function openUrl(app: AppWindow, url: string): Promise<boolean> {
  // Only http and https addresses that parse are rewritten; a "mailto:" one, say, passes through
  // as written.
  const address = /^\s*https?:/i.test(url) && URL.canParse(url) ? plainAddress(url) : url;
  const asks = loadDocOptions().askWebLinks;
  if (asks && !(await mayOpen(t('Ouvrir le lien'), t('Ouvrir ce lien dans votre navigateur ?'), address))) return false;
  await app.platform
    .openLink(address)
    .catch(error => setNotice(app, t('Lien non ouvert : {x}', { x: describeLoadError(error) })));
  // Also true when the opening failed: the user agreed, and the notice has told him of the
  // failure.
  return true;
}
