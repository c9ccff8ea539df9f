import type { FileFilter } from '../../../bridge/files';
import { t } from '../../i18n';
import { describeLostText, type LostText } from '../../pdf/exporting/lostText';
import { describeLoadError } from '../../pdf/opening/describeLoadError';
import { baseName } from '../../state/document/document';
import { setNotice, status } from '../../state/frame/status';
import type { ActionWindow, AppWindow } from '../../window/appWindow';
import { leftOut, nextSentence } from '../files/saving/leftOut';
import { saveCopy } from '../files/saving/saveCopy';
import type { Target } from '../files/saving/target';
import { buildExported, type ExportChoice, type Exported } from './buildExported';
import { FILE_TYPES } from './fileTypes';

interface Output<Made> {
  /** Of the file's name, where it isn't the document's alone. */
  name?: string;
  /** What the user may choose with the place: the first one is proposed. */
  types: readonly FileFilter[];
  /** Chosen in « Enregistrer sous ». */
  target?: Target | undefined;
  choice: ExportChoice;
  /** Calls the writer. The extension is that of the chosen file, in small letters. */
  write(app: ActionWindow, pdf: Exported, extension: string): Promise<Made>;
  /** The sentence at the end. */
  says?(made: Made, location: string): string;
  /** It has pictures of the pages. */
  isPictured?: boolean;
  /** In its own program. */
  open?: boolean;
}

export interface MadeOutput {
  bytes: Uint8Array;
  /** There was no text to export. */
  isEmpty?: boolean;
  lostText?: LostText;
  /** Further documents in it that lack some of their text. */
  others?: readonly { name: string; lostText: LostText }[];
}

export const extensionOf = (location: string) => /[^.]*$/.exec(location)?.[0].toLowerCase() ?? '';

/** Saves pages of the document in another format. Answers whether it was done. */
export async function saveOutput<Made extends MadeOutput>(
  app: ActionWindow,
  { name = app.get(baseName), types, target, choice, write, says, isPictured, open }: Output<Made>,
) {
  const filters = target ? types : await withLegacy(app, types);
  let saved = '';
  const isDone = await saveCopy(app, {
    of: 'exported',
    name: `${name}.${filters[0]?.extensions[0]}`,
    filters,
    target,
    async make(app, location) {
      const pdf = await buildExported(app, choice);
      if (!pdf) return null;
      const { bytes: _used, ...losses } = pdf;
      const extension = extensionOf(location);
      const made = await write(app, pdf, extension);
      const { removedTexts, traces } = losses;
      return { made, losses, removedTexts, traces, bytes: await asLegacy(app, made.bytes, extension) };
    },
    says({ made, losses }, location) {
      saved = location;
      const { unread: count, recognised, numbers } = losses;
      const reading = { isRecognised: choice.forceOcr || choice.scanned === 'ocr', isPictured };
      const lost = [
        describeLostText(made.lostText ?? [], { ...reading, numbers }),
        ...(made.others ?? []).map(({ name, lostText }) =>
          t('« {name} » : {error}', { name, error: describeLostText(lostText, reading) }),
        ),
      ].filter(Boolean);
      const done = made.isEmpty
        ? t('Exporté, mais aucun texte trouvé : lancez d’abord l’OCR. ({saved})', { saved })
        : (says?.(made, location) ?? t('Exporté : {saved}', { saved }));
      const lacking = lost.length > 0 && t('Exporté, mais {lost}. ({saved})', { lost: lost.join(' ; '), saved });
      const said = [leftOut(losses, t('Exporté')), !made.isEmpty && lacking].filter(Boolean).join(' — ') || done;
      return [
        count && t('{count} {count|page n’a pas pu être reconnue|pages n’ont pas pu être reconnues}.', { count }),
        recognised &&
          !made.isEmpty &&
          t('{count} {count|page lue|pages lues} sur une image : vérifiez les nombres et les noms.', {
            count: recognised,
          }),
      ].reduce<string>((told, sentence) => (sentence ? nextSentence(told, sentence) : told), said);
    },
  });
  // Hardly any computer has a program for these.
  if (isDone && open && extensionOf(saved) !== 'wpd') await openOutput(app, saved);
  return isDone;
}

/** With the formats of Office 97, if this computer has an office suite that makes them of the present ones. */
async function withLegacy(app: AppWindow, types: readonly FileFilter[]) {
  const legacyOf = (type: FileFilter) =>
    type === FILE_TYPES.docx ? [FILE_TYPES.doc] : type === FILE_TYPES.xlsx ? [FILE_TYPES.xls] : [];
  const isOffered = types.some(type => legacyOf(type).length) && (await app.platform.office.converter());
  return isOffered ? types.flatMap(type => [type, ...legacyOf(type)]) : types;
}

async function asLegacy(app: ActionWindow, bytes: Uint8Array, extension: string) {
  if (extension !== 'doc' && extension !== 'xls') return bytes;
  app.track(t('Enregistrement au format .{legacy}', { legacy: extension }))(0, 1);
  return app.platform.office.toLegacy(bytes, extension, app.signal);
}

async function openOutput(app: AppWindow, location: string) {
  await app.platform.batch.openDataFile(location).catch(error => {
    const x = describeLoadError(error);
    setNotice(app, nextSentence(app.get(status).message, t('Fichier enregistré, mais pas ouvert : {x}', { x })));
  });
}
