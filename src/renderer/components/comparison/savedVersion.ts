import { t } from '../../i18n';
import { describeLoadError } from '../../pdf/opening/describeLoadError';
import type { DocumentFile } from '../../pdf/opening/source';
import { documentState } from '../../state/document/document';
import { setNotice } from '../../state/frame/status';
import type { AppWindow } from '../../window/appWindow';
import { readable } from '../files/incoming/takeable';

/** The document's own file, as it lies on the disk. Null when it can't be read: the user has been told. */
export async function savedVersion(app: AppWindow): Promise<DocumentFile | null> {
  const { file, sources, extras } = app.get(documentState);
  if (!file?.location) return null;
  try {
    const saved = await app.platform.readFile(file.location);
    const password = extras.security?.userPassword || sources.find(({ password }) => password)?.password;
    const name = t('{name} (version enregistrée)', { name: file.name });
    return await readable(app, { ...saved, name, ...(password && { password }) });
  } catch (error) {
    setNotice(app, t('Comparaison impossible : {x}', { x: describeLoadError(error) }));
    return null;
  }
}
