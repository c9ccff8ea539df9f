import { t } from '../../i18n';
import { documentState } from '../../state/document/document';
import { useSlice } from '../../window/hooks';

/** Said before a protection is chosen: an encrypted document is written anew. */
export function EndsSignatures() {
  const isSigned = useSlice(documentState, ({ sources }) => sources.some(({ signatureCount }) => signatureCount > 0));
  return (
    isSigned && (
      <p className="trouble">
        {t(
          'Ce document est signé : protégé, il perdra ses signatures. Pour les garder, mettez-le dans une enveloppe sécurisée.',
        )}
      </p>
    )
  );
}
