import type { ScreenFont } from '../../../core/systemFonts/screenFont';
import { t } from '../../i18n';

export function describeScreenFont(font: ScreenFont): string {
  if (font.kind === 'system') return t('{name} (police de l’ordinateur)', { name: font.name });
  if (font.kind === 'bundled') return t('{name} (fournie avec Ostrel PDF)', { name: font.name });
  // From here on the family decides; whatever is neither serif nor monospace is described as sans
  // serif.
  if (font.generic === 'serif') return t('police avec empattement par défaut de l’ordinateur');
  if (font.generic === 'monospace') return t('police à chasse fixe par défaut de l’ordinateur');
  return t('police sans empattement par défaut de l’ordinateur');
}
