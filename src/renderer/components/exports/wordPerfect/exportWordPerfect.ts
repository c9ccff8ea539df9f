import type { FileFilter } from '../../../../bridge/files';
import { t } from '../../../i18n';
import { exportRichText } from '../../../pdf/exporting/exportRichText';
import { baseName } from '../../../state/document/document';
import { loadWordPerfectSettings, type WordPerfectSettings } from '../../../state/exports/wordPerfect';
import { readStored, writeStored } from '../../../state/storage/storage';
import type { AppWindow } from '../../../window/appWindow';
import type { Target } from '../../files/saving/target';
import { watching } from '../buildExported';
import { saveOutput } from '../saveOutput';

/** Which type was chosen last. */
export const WORDPERFECT_KEY = 'ostrel.conversion.wordperfect';

interface WordPerfectExport extends Partial<WordPerfectSettings> {
  /** Without it, the user chooses with the place. */
  only?: 'rtf' | 'wpd' | undefined;
  /** From 1. All without them. */
  pages?: readonly number[];
  target?: Target | undefined;
}

/** Saves pages as an RTF or WordPerfect file, by the stored settings where none are given. Answers whether it was done. */
export function exportWordPerfect(app: AppWindow, { only, pages, target, ...given }: WordPerfectExport) {
  const settings = { ...loadWordPerfectSettings(), ...given };
  const { rich, images, open } = settings;
  return app.run('export WordPerfect', app =>
    saveOutput(app, {
      types: typesFor(only),
      target,
      choice: { ...settings, pages },
      open,
      write(app, { bytes }, extension) {
        const format = extension === 'wpd' ? 'wpd' : 'rtf';
        if (!only) rememberType(format);
        const options = { title: app.get(baseName), format, rich, images } as const;
        return exportRichText(bytes, options, watching(app, t('Analyse des pages')));
      },
    }),
  );
}

function typesFor(only: 'rtf' | 'wpd' | undefined): FileFilter[] {
  if (only === 'rtf') return [{ name: t('Document RTF'), extensions: ['rtf'] }];
  const rtf = { name: t('Document WordPerfect (RTF)'), extensions: ['rtf'] };
  const wpd = { name: t('Document WordPerfect 5.1'), extensions: ['wpd'] };
  if (only) return [wpd];
  return readStored(WORDPERFECT_KEY) === 'wpd' ? [wpd, rtf] : [rtf, wpd];
}

/** From the first WordPerfect file on: until then, RTF is what is proposed anyway. */
function rememberType(format: 'rtf' | 'wpd') {
  if (format === 'wpd' || readStored(WORDPERFECT_KEY)) writeStored(WORDPERFECT_KEY, format);
}
