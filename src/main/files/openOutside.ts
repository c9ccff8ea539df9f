import { writeFile } from 'node:fs/promises';
import { join, win32 } from 'node:path';
import { canOpenAttachment } from '../../core/document/canOpenAttachment';
import { plainMailLink } from '../../core/document/mailLink';
import { fileName } from '../../shared/fileName';
import { copyName } from '../folders/targetIn';
import { t } from '../i18n';
import { openWithSystem, selectInFolder } from '../system/openWithSystem';
import { statHere } from './fileFacts';
import { lentFolder } from './lentFolders';
import { unreadable } from './readPdf';

const DATA_FILE = /\.(csv|xml|docx?|txt|xlsx?|pptx|rtf|xps|tif)$/i;
const SAFE_PROTOCOLS = ['http:', 'https:', 'mailto:'];

export async function openAttachment(name: string, bytes: unknown, added: readonly string[]) {
  if (!(bytes instanceof Uint8Array) || !canOpenAttachment(name, added))
    throw new Error(
      t(
        'Ce type de fichier ne s’ouvre pas depuis le PDF : enregistrez-le d’abord, puis ouvrez-le si vous lui faites confiance',
      ),
    );
  const copy = join(await lentFolder('attachments'), copyName(name));
  await writeFile(copy, bytes);
  await openWithSystem(copy, fileName(name));
}

/** A link's target in another program. PDF targets are the editor's own. */
export async function openLinkedFile(path: string, added: readonly string[]) {
  if (!isAbsolutePath(path) || /\.pdf$/i.test(path) || !canOpenAttachment(fileName(path), added))
    throw new Error(
      t(
        'Ce type de fichier ne s’ouvre pas depuis un lien (programme, script, ou type absent des Options du volet Pièces jointes)',
      ),
    );
  await openFile(path);
}

export async function openDataFile(path: string) {
  if (!DATA_FILE.test(path))
    throw new Error(
      t('Seuls les fichiers CSV, XML, Word, Excel, PowerPoint, RTF, XPS, TIFF et texte produits s’ouvrent ainsi'),
    );
  await openFile(path);
}

export async function openExternal(address: string) {
  const { protocol, href } = new URL(address);
  if (!SAFE_PROTOCOLS.includes(protocol)) throw new Error(t('Protocole refusé : {protocol}', { protocol }));
  const opened = protocol === 'mailto:' ? plainMailLink(href) : href;
  await openWithSystem(opened, opened);
}

export async function showInFolder(path: string) {
  await checkFile(path);
  await selectInFolder(path);
}

export async function showFolder(folder: string) {
  const found = await statHere(folder).catch(() => null);
  if (!found?.isDirectory()) throw new Error(t('« {folder} » n’est pas un dossier', { folder }));
  await openWithSystem(folder, folder);
}

async function openFile(path: string) {
  await checkFile(path);
  await openWithSystem(path, fileName(path));
}

/** Fails with a sentence for the user unless the path is that of a file. */
export async function checkFile(path: string) {
  const notFile = () => new Error(t('« {path} » n’est pas un fichier', { path }));
  if (!isAbsolutePath(path)) throw notFile();
  const found = await statHere(path).catch(cause => {
    throw new Error(unreadable(fileName(path), cause.code), { cause });
  });
  if (!found.isFile()) throw notFile();
}

/** On any system: the Windows rules hold for "/home" too. */
const isAbsolutePath = win32.isAbsolute;
