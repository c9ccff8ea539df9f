import { t, ts } from '../../../i18n';
import {
  loadTimestampSettings,
  SIGNATURE_FORMAT_LABELS,
  SIGNATURE_FORMAT_SHORT,
} from '../../../state/signing/signatureOptions';
import { saveLongTermChoice } from '../../../state/signing/signChoice';
import { Fold } from '../../kit/controls/Fold';
import { Checkbox, Field, optionsOf, Select } from '../../kit/controls/fields';
import { Section } from '../../kit/dialogs/Section';
import type { SignatureForm } from './signatureForm';

interface ProofSectionProps {
  form: SignatureForm;
  onChange(change: Partial<SignatureForm>): void;
}

/** What lets others check the signature later: its time, its format, the answers of the authorities. */
export function ProofSection({ form, onChange }: ProofSectionProps) {
  const { timestamped, serverId, format, longTerm, longTermNow } = form;
  const { servers } = loadTimestampSettings();
  const server = servers.find(({ id }) => id === serverId);
  return (
    <Section icon="clock" title={t('Horodatage et format')}>
      <Checkbox
        label={t('Horodater la signature (autorité de temps, Internet)')}
        title={t(
          'La date de signature est certifiée par un tiers (signature « horodatée ») au lieu de l’horloge de ce poste.',
        )}
        checked={timestamped}
        onChange={timestamped => onChange({ timestamped })}
      />
      {longTerm === 'ask' && (
        <Checkbox
          label={t('Ajouter les informations de validation à long terme à cette signature')}
          checked={longTermNow}
          onChange={longTermNow => onChange({ longTermNow })}
        />
      )}
      {(longTerm === 'always' || (longTerm === 'ask' && longTermNow)) && (
        <p className="hint">
          {t(
            'Contrôle aussi la révocation du certificat (Internet) : seuls son numéro et l’empreinte de l’autorité sont envoyés.',
          )}
        </p>
      )}
      <Fold
        title={t('Réglages')}
        set={[...(timestamped && server ? [server.name] : []), format === 'cades' ? 'CAdES' : 'PKCS#7']}
      >
        <div className="proof-settings">
          {timestamped && (
            <Field
              label={t('Serveur d’horodatage')}
              hint={t(
                'Seule une empreinte de la signature est envoyée, jamais le document. Ajouter un serveur ou un compte : Fichier › Options › Signature et protection.',
              )}
            >
              <Select
                value={serverId}
                options={servers.map(({ id, name, url, username }) => ({
                  value: id,
                  label: `${name} — ${url}${username ? t(' (compte {user})', { user: username }) : ''}`,
                }))}
                onChange={serverId => onChange({ serverId })}
              />
            </Field>
          )}
          <Field label={ts('Format', 'Format (de la signature)')}>
            <Select
              title={`${SIGNATURE_FORMAT_LABELS[format]}\n${t('Valeur par défaut : Fichier › Options › Signature et protection.')}`}
              value={format}
              options={optionsOf(SIGNATURE_FORMAT_SHORT)}
              onChange={format => onChange({ format })}
            />
          </Field>
          <Field label={t('Validation à long terme (LTV)')}>
            <Select
              title={t(
                'Les certificats et les réponses de révocation sont rangés dans le document : la signature restera vérifiable dans des années.',
              )}
              value={longTerm}
              options={optionsOf({ ask: t('Demander'), always: t('Toujours'), never: t('Jamais') })}
              onChange={longTerm => {
                saveLongTermChoice(longTerm);
                onChange({ longTerm });
              }}
            />
          </Field>
        </div>
      </Fold>
    </Section>
  );
}
