import { t } from '../../i18n';
import { describeLoadError } from '../../pdf/describeLoadError';
import { loadDocOptions } from '../../state/docOptions';
import { setNotice } from '../../state/status';
import type { AppWindow } from '../../window/appWindow';
import { askConfirm } from '../kit/prompts';

export const mayOpen = (title: string, ...paragraphs: string[]) =>
  askConfirm({ title, message: paragraphs.join('\n\n'), confirm: t('Ouvrir') });

export async function openUrl(app: AppWindow, url: string) {
  const asks = loadDocOptions().askWebLinks;
  if (asks && !(await mayOpen(t('Ouvrir le lien'), t('Ouvrir ce lien dans votre navigateur ?'), url))) return;
  await app.platform
    .openLink(url)
    .catch(error => setNotice(app, t('Lien non ouvert : {x}', { x: describeLoadError(error) })));
}
