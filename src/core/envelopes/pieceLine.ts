import { oneDecimal } from '../../shared/quantities';
import { t } from '../i18n';
import type { Piece } from './envelope';

/** In French in every language: who reads a cover or a letter may have another one than the program. */
export function sizeLabel(bytes: number): string {
  if (bytes < 1024) return `${bytes} o`;
  return bytes < 1024 ** 2 ? `${oneDecimal(bytes / 1024)} Ko` : `${oneDecimal(bytes / 1024 ** 2)} Mo`;
}

export const ownMention = ({ ownPassword }: Piece) => (ownPassword ? t(' — protégée par son propre mot de passe') : '');
