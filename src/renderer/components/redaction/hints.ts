// What is said of a zone, or of another program's mark, under the pointer and to a screen reader.
import type { ForeignRedaction, RedactionNote } from '../../../core/redaction/zones';
import { t } from '../../i18n';

const factsOf = ({ author = '', subject = '' }: Partial<RedactionNote> = {}) => [
  author && t('marquée par {author}', { author }),
  subject && t('sujet : {subject}', { subject }),
];

const joined = (...parts: readonly string[]) => parts.filter(Boolean).join(' — ');

export const zoneHint = (note?: RedactionNote) =>
  joined(t("Zone à caviarder (noircie définitivement à l'enregistrement)"), ...factsOf(note));

export const zoneLabel = (text = '') =>
  text.trim() ? t('Zone à caviarder — texte du cache : {x}', { x: text.trim() }) : t('Zone à caviarder');

export const markHint = ({ note, text }: ForeignRedaction) =>
  joined(
    t(
      'Marque de caviardage posée par un autre logiciel : pas encore appliquée (clic droit pour l’appliquer ; sinon gardée telle quelle à l’enregistrement)',
    ),
    ...factsOf(note),
    text && t('texte du cache : {x}', { x: text }),
  );
