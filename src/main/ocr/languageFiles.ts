import { mkdir, readdir, readFile, rm } from 'node:fs/promises';
import { join } from 'node:path';
import { promisify } from 'node:util';
import { gunzip, gzip } from 'node:zlib';
import { LANGUAGE_FILES, type ocrLanguageMembers } from '../../bridge/ocrLanguages';
import { BUNDLED_OCR_LANGUAGES, isOcrCode } from '../../core/ocr/languages/ocrLanguages';
import { codeOfLanguageFile, languageFile, ocrCodeOfFile, trainedDataKind } from '../../core/ocr/languages/trainedData';
import { writeNewFile } from '../folders/writeNewFile';
import { t } from '../i18n';
import type { PageHandlers } from '../shell/serve';

const FOLDER = 'Langues OCR';
const PAGES_FOLDER = `/${LANGUAGE_FILES}/`;

/** The largest language has 57 MB. */
const MOST_DATA = 128 * 1024 ** 2;

const isAdded = (code: string) => isOcrCode(code) && !BUNDLED_OCR_LANGUAGES.includes(code);

/** The language files that the user has added for text recognition. They are kept in the profile, packed. */
export function createLanguageFiles(profile: string) {
  const folder = join(profile, FOLDER);

  const handlers: PageHandlers<typeof ocrLanguageMembers> = {
    async ocrLanguagesList() {
      const names = await readdir(folder).catch(() => []);
      return names.map(name => codeOfLanguageFile(name) ?? '').filter(isAdded);
    },
    async ocrLanguagesAdd(_caller, name, bytes) {
      const code = ocrCodeOfFile(name);
      if (!code) {
        throw new Error(
          t(
            'Nom de fichier inattendu : un fichier de langue de Tesseract s’appelle par exemple « pol.traineddata » (ou « pol.traineddata.gz »).',
          ),
        );
      }
      if (!isAdded(code)) throw new Error(t('Cette langue est déjà fournie avec le logiciel.'));
      if (!bytes.length) throw new Error(t('Fichier illisible.'));
      const data = await unpacked(bytes);
      checkKind(data);
      await mkdir(folder, { recursive: true });
      await writeNewFile(folder, languageFile(code), await promisify(gzip)(data), true);
      return code;
    },
    async ocrLanguagesRemove(_caller, code) {
      if (isAdded(code)) await rm(join(folder, languageFile(code)), { force: true });
    },
  };

  return {
    handlers,
    /** The program's own languages are among its pages; the added ones seem to lie beside them. */
    async read(path: string) {
      if (!path.startsWith(PAGES_FOLDER)) return null;
      const code = codeOfLanguageFile(path.slice(PAGES_FOLDER.length)) ?? '';
      return isAdded(code) ? readFile(join(folder, languageFile(code))).catch(() => null) : null;
    },
  };
}

async function unpacked(bytes: Uint8Array): Promise<Uint8Array> {
  if (bytes[0] !== 0x1f || bytes[1] !== 0x8b) return bytes;
  try {
    return await promisify(gunzip)(bytes, { maxOutputLength: MOST_DATA });
  } catch (cause) {
    if (cause instanceof RangeError) throw notLanguage(cause);
    throw new Error(t('Fichier compressé illisible.'), { cause });
  }
}

function checkKind(data: Uint8Array) {
  const kind = trainedDataKind(data);
  if (kind === 'invalid') throw notLanguage();
  if (kind === 'legacy') {
    throw new Error(
      t(
        'Ce fichier de langue est d’un ancien modèle (Tesseract 3) : il faut un modèle LSTM (Tesseract 4 ou plus récent, dossiers « tessdata_best » ou « tessdata_fast »).',
      ),
    );
  }
}

const notLanguage = (cause?: unknown) =>
  new Error(t('Ce fichier n’est pas un fichier de langue de Tesseract.'), { cause });
