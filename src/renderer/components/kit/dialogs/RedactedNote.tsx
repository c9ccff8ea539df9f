import { t } from '../../../i18n';

/** Beside the number of comments or fields that are about to leave the document. */
export const RedactedNote = ({ count }: { count: number }) =>
  count > 0 && (
    <p className="hint">
      {t('{count} d’entre eux n’en feront pas partie : ils sont sous des zones à caviarder.', { count })}
    </p>
  );
