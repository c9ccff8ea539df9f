import { STAMP_MODELS } from '../../../core/comments/stampModels';
import { initialsOf, stampLine } from '../../../core/comments/stamps';
import { t } from '../../i18n';
import { authorState } from '../../state/comments/author';
import { type IdentityField, LONGEST_ENTRY, loadIdentity, saveIdentity } from '../../state/comments/identity';
import { useSlice } from '../../window/hooks';
import { Field, Row, Select } from '../kit/controls/fields';
import { useStoredFields } from '../kit/controls/optionControls';
import { Section } from '../kit/dialogs/Section';

/** Row by row. */
const FIELDS: readonly (readonly [field: IdentityField, label: string, example?: string])[][] = [
  [
    ['organization', t('Organisme'), t('Mairie de …')],
    ['department', t('Service'), t('Urbanisme')],
  ],
  [['address', t('Adresse')]],
  [
    ['email', t('E-mail')],
    ['phone', t('Téléphone')],
  ],
  [
    ['initials', t('Identifiant court')],
    ['initials2', t('Deuxième identifiant court')],
  ],
];

const MODELS = STAMP_MODELS.map(({ id, label }) => ({ value: id, label: t(label) }));

/** Who stamps. */
export function IdentityOption() {
  const { author } = useSlice(authorState);
  const [identity, change] = useStoredFields(loadIdentity, saveIdentity);
  return (
    <Section icon="badge" title={t('Identité')}>
      <p className="hint">
        {t('Reprise par les tampons dynamiques (APPROUVÉ, VU… et vos tampons) ; rien n’est envoyé hors du poste.')}
      </p>
      {FIELDS.map(row => (
        <Row key={row[0]?.[0]}>
          {row.map(([field, label, example]) => (
            <Field key={field} label={label}>
              <input
                value={identity[field] ?? ''}
                placeholder={field === 'initials' ? initialsOf(author) || 'MD' : example}
                maxLength={LONGEST_ENTRY}
                onChange={({ target }) => change({ [field]: target.value })}
              />
            </Field>
          ))}
        </Row>
      ))}
      <Field label={t('Ligne des tampons standard')}>
        <Select value={identity.stampModel} options={MODELS} onChange={stampModel => change({ stampModel })} />
      </Field>
      <p>{t('Exemple : {line}', { line: stampLine(author, new Date(), identity) })}</p>
    </Section>
  );
}
