import type { Base64Image } from '../../../core/document/base64Image';
import { t } from '../../i18n';

async function pickPath(title: string, name: string, extensions: string[]) {
  const paths = await window.desktop?.pickPaths(title, [{ name, extensions }], false, undefined);
  return paths?.[0];
}

export const pickPdf = (title: string) => pickPath(title, t('Documents PDF'), ['pdf']);
export const pickCertificate = () => pickPath(t('Certificat de signature'), t('Certificats'), ['pfx', 'p12']);

/** A PNG or JPEG picture; null when the user chooses none. */
export async function pickImage(title: string): Promise<Base64Image | null> {
  const [{ platform }, { pickImageFile, readImageFile }] = await Promise.all([
    import('./dialogWindow'),
    import('../../pdf/pictures/imageFiles'),
  ]);
  const file = await pickImageFile(platform, title);
  return file && readImageFile(file);
}
