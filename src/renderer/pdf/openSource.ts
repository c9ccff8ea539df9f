import { EMPTY_EXTRAS } from '../../core/document/extras';
import { takeOver } from '../../core/document/takeOver';
import { ALL_RIGHTS } from '../../core/protection/permissions';
import { isPasswordError } from './describeLoadError';
import { type EngineDocument, loadPdf, prepareEngine } from './engine';
// It listens from the page's start: the other tabs' answers must be there before the first file.
import './ownerPasswords';
import type { DocumentFile, DocumentSource, SourceProtection } from './source';

let lastSourceNumber = 0;

/** Loads what opening needs, while the first file is still on its way. A failure shows when that file is opened. */
export const prepareOpening = () =>
  void Promise.allSettled([prepareEngine(), import('./readSource'), import('./drawing/drawPage')]);

/** Opens one file, once in the engine and once in the object library. Who calls it ends the source with `destroy`. */
export async function openSource(file: DocumentFile) {
  const id = `s${++lastSourceNumber}`;
  const { name, bytes, password } = file;
  const reader = import('./readSource');
  let reading: ReturnType<Awaited<typeof reader>['readSource']> | undefined;
  const read = () => (reading ??= reader.then(({ readSource }) => readSource(file)));

  const forEngine = password && (await (await reader).passwordForEngine(bytes, password));
  const load = (content: Uint8Array) =>
    loadPdf(content, forEngine, {
      async knownSizes(pageCount) {
        const sizes = (await read()).contents?.sizes;
        return sizes?.length === pageCount ? sizes : undefined;
      },
    });
  const loaded = await load(bytes).catch(async error => {
    const readable = isPasswordError(error) && !password && (await (await reader).withoutAttachmentLock(bytes));
    if (!readable) throw error;
    return load(readable);
  });
  try {
    const { pdf, sizes } = loaded;
    const { editable, contents, protection } = await read();
    const contentConfig = pdf.getOptionalContentConfig();
    // Its failure is that of each drawing.
    contentConfig.catch(() => {});

    const source: DocumentSource = {
      ...loaded,
      ...protection,
      ...(!protection.encryption && (await rightsByEngine(pdf))),
      id,
      name,
      bytes,
      password,
      contentConfig,
      editorLayerIds: [],
      editable,
      damaged: contents?.sizes.length !== sizes.length,
      attachmentsLocked: contents?.attachmentsLocked ?? false,
      structure: contents?.structure ?? 'none',
      fieldCount: contents?.fieldCount ?? 0,
      signatureCount: contents?.signatureCount ?? 0,
      hasXfa: contents?.hasXfa ?? false,
    };
    return { source, ...takeOver(id, sizes.length, contents ?? { extras: EMPTY_EXTRAS }) };
  } catch (error) {
    await loaded.destroy();
    throw error;
  }
}

/** For a file whose encryption we can't read ourselves. */
async function rightsByEngine(pdf: EngineDocument): Promise<Partial<SourceProtection>> {
  const [granted, { PermissionFlag }] = await Promise.all([pdf.getPermissions(), import('./engineLibrary')]);
  if (!granted || granted.has(PermissionFlag.MODIFY_CONTENTS)) return {};
  return { rights: { ...ALL_RIGHTS, modifying: false }, readOnly: true };
}
