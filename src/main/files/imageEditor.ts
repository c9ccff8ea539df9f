import { join, win32 } from 'node:path';
import { t } from '../i18n';
import { jsonFile } from '../jsonFile';
import { profileFolder } from '../profile';
import type { Dialogs, ShellWindow } from '../shell/shell';

/**
 * The program for pictures: Paint, unless the user has named another one in the options. It only starts once he has agreed
 * to it here, for a page could name any. Null when he does not.
 */
export async function imageEditor(dialogs: Pick<Dialogs, 'message'>, window: ShellWindow | null, named = '') {
  // On any system: the Windows rules hold for "/usr" too.
  if (!win32.isAbsolute(named) || !/\.exe$/i.test(named)) return ownEditor();
  const agreed = jsonFile(join(profileFolder(), 'programme-images.json'));
  if (agreed.read() === named) return named;
  const pressed = await dialogs.message(window, {
    kind: 'question',
    title: t('Retoucher l’image'),
    message: t('Retoucher vos images avec ce programme ?'),
    detail: named,
    buttons: [t('Utiliser ce programme'), t('Annuler')],
    main: 1,
  });
  if (pressed !== 0) return null;
  agreed.write(named);
  return named;
}

const ownEditor = () =>
  process.platform === 'win32' ? `${process.env.SystemRoot ?? 'C:\\Windows'}\\System32\\mspaint.exe` : 'xdg-open';
