import { t } from '../../../i18n';
import type { WordPerfectSettings } from '../../../state/exports/wordPerfect';
import { readStored, writeStored } from '../../../state/storage/storage';
import type { AppWindow } from '../../../window/appWindow';
import type { Target } from '../../files/saving/target';
import { type ExportChoice, watching } from '../buildExported';
import { FILE_TYPES } from '../fileTypes';
import { saveOutput } from '../saveOutput';

/** The type that was chosen last. */
const WORDPERFECT_KEY = 'ostrel.conversion.wordperfect';

/** Saves pages as an RTF or WordPerfect file. Without `only`, the user chooses which with its place. */
export const exportWordPerfect = (
  app: AppWindow,
  only: 'rtf' | 'wpd' | undefined,
  choice: WordPerfectSettings & ExportChoice,
  target?: Target,
) =>
  app.run(t('export WordPerfect'), app =>
    saveOutput(app, {
      types: only ? [FILE_TYPES[only]] : bothTypes(),
      target,
      choice,
      open: choice.open,
      async write(app, { bytes, title }, extension) {
        const format = extension === 'wpd' ? 'wpd' : 'rtf';
        if (!only) rememberType(format);
        const { exportRichText } = await import('../../../pdf/exporting/exportRichText');
        const { rich, images } = choice;
        return exportRichText(bytes, { title, format, rich, images }, watching(app, t('Analyse des pages')));
      },
    }),
  );

function bothTypes() {
  const types = [{ ...FILE_TYPES.rtf, name: t('Document WordPerfect (RTF)') }, FILE_TYPES.wpd];
  return readStored(WORDPERFECT_KEY) === 'wpd' ? types.toReversed() : types;
}

/** From the first WordPerfect file on: until then RTF is proposed anyway. */
function rememberType(format: 'rtf' | 'wpd') {
  if (format === 'wpd' || readStored(WORDPERFECT_KEY)) writeStored(WORDPERFECT_KEY, format);
}
