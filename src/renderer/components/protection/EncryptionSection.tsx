/*
 * Renders the algorithm and scope lists of a protection form and passes each pick to `change` as a
 * patch of one field. It keeps no state: the form arrives in `choices`, and the notes below the
 * lists are worked out from it anew on each render. For a print profile the scope list is left out
 * and weak algorithms are filtered from the other list.
 */
import { usedAlgorithm } from '../../../core/pdf/encryption/passwordBytes';
import { ALGORITHM_LABELS, isWeakAlgorithm } from '../../../core/protection/plans/labels';
import type { Algorithm, Scope } from '../../../core/protection/security';
import { t } from '../../i18n';
import { optionsOf, Row, Select, Trouble } from '../kit/controls/fields';
import { translated } from '../kit/controls/listOptions';
import { Section } from '../kit/dialogs/Section';
import type { ProtectionChoices } from './useProtectionForm';

/**
 * Typed by `Scope`, so a new scope without a label does not compile. The labels go through `t`
 * once, when the module loads.
 */
const SCOPES: Record<Scope, string> = {
  all: t('Tout le document'),
  allButMetadata: t('Tout sauf les métadonnées'),
  attachments: t('Seulement les pièces jointes'),
};

/** How the document is encrypted, and how much of it. */
export function EncryptionSection({ choices: { form, forProfile, change } }: { choices: ProtectionChoices }) {
  const { restrict, algorithm, scope } = form;
  // Judges the algorithm picked in the list, whereas the note on the four rights asks
  // `usedAlgorithm`, which looks at the whole form. With an RC4 pick and the scope `attachments`,
  // the warning about RC4 stays hidden and the last note announces AES instead.
  const isWeak = isWeakAlgorithm(algorithm);
  return (
    <Section icon="gear" title={t('Chiffrement')}>
      <Row>
        <Select<Algorithm>
          aria-label={t('Chiffrement')}
          value={algorithm}
          options={translated(ALGORITHM_LABELS).filter(({ value }) => !forProfile || !isWeakAlgorithm(value))}
          onChange={algorithm => change({ algorithm })}
        />
        {!forProfile && (
          <Select<Scope>
            aria-label={t('Parties chiffrées')}
            title={t(
              'Tout sauf les métadonnées : titre, auteur et mots-clés restent lisibles par les moteurs de recherche. Pièces jointes seules : le document s’ouvre sans mot de passe, les fichiers joints le demandent.',
            )}
            value={scope}
            options={optionsOf(SCOPES)}
            onChange={scope => change({ scope })}
          />
        )}
      </Row>
      {isWeak && scope === 'all' && (
        <Trouble>{t('RC4 se casse en quelques minutes : à réserver aux lecteurs PDF d’avant 2005.')}</Trouble>
      )}
      {restrict && usedAlgorithm(form) === 'RC4-40' && (
        <p className="hint">
          {t(
            'RC4 40 bits ne connaît que quatre droits : impression, modification, copie et commentaires. Les autres en dépendent : voyez le récapitulatif.',
          )}
        </p>
      )}
      {isWeak && scope !== 'all' && (
        <p className="hint">
          {t('Chiffrement d’une partie seulement : RC4 ne le permet pas, AES 256 bits sera utilisé.')}
        </p>
      )}
    </Section>
  );
}
