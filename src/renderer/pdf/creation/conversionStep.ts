/*
 * Chooses the sentence to show during a conversion: for office files it names the program that
 * converts, for other kinds it is fixed.
 */
import type { FileKind } from '../../../core/creation/fileKinds';
import { t } from '../../i18n';
import type { Conversions } from './convertToPdf';

const STEPS: Readonly<Partial<Record<FileKind, string>>> = {
  image: t('Conversion de l’image en PDF…'),
  mail: t('Conversion de l’e-mail…'),
  postscript: t('Conversion du fichier PostScript en PDF…'),
  web: t('Conversion de la page web…'),
  xps: t('Conversion du document XPS en PDF…'),
};

/** What the user reads while a file becomes a PDF. */
export async function conversionStep({ office }: Pick<Conversions, 'office'>, kind: FileKind = 'office') {
  // Only office files ask for the converter. Without one, the result is undefined, as STEPS has no
  // entry for them.
  const converter = kind === 'office' && (await office.converter());
  const x = converter === 'microsoft' ? 'Microsoft Office' : 'LibreOffice';
  return converter ? t('Conversion par {x}… (jusqu’à une minute)', { x }) : STEPS[kind];
}
