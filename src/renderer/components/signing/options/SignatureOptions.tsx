import { t } from '../../../i18n';
import {
  loadPasswordKeep,
  loadSignatureFormat,
  loadValidityAt,
  loadVerifyOnOpen,
  PASSWORD_KEEP_LABELS,
  SIGNATURE_FORMAT_LABELS,
  saveDefaultContact,
  savePasswordKeep,
  saveReasonsText,
  saveSignatureFormat,
  saveValidityAt,
  saveVerifyOnOpen,
  useDefaultContact,
  useReasonsText,
} from '../../../state/signing/signatureOptions';
import { Checkbox, Field, optionsOf, Select } from '../../kit/controls/fields';
import { useStored } from '../../kit/controls/optionControls';
import { Section } from '../../kit/dialogs/Section';
import { TimestampServersOption } from './TimestampServersOption';

const FORMATS = optionsOf(SIGNATURE_FORMAT_LABELS);
const KEEPINGS = PASSWORD_KEEP_LABELS.map(([value, label]) => ({ value, label }));
const DATES = optionsOf({ signing: t('de la signature (recommandé)'), now: t('d’aujourd’hui') });

export function SignatureOptions() {
  const [format, setFormat] = useStored(loadSignatureFormat, saveSignatureFormat);
  const [keep, setKeep] = useStored(loadPasswordKeep, savePasswordKeep);
  const [validityAt, setValidityAt] = useStored(loadValidityAt, saveValidityAt);
  const [verifies, setVerifies] = useStored(loadVerifyOnOpen, saveVerifyOnOpen);
  return (
    <Section icon="pen" title={t('Signatures numériques')}>
      <Field
        label={t('Format des nouvelles signatures')}
        hint={t(
          'Méthode : gestionnaire de signature standard (Adobe.PPKLite), reconnu par tous les lecteurs PDF. Le format se change aussi au moment de signer ; les signatures déjà faites ne changent pas.',
        )}
      >
        <Select value={format} options={FORMATS} onChange={setFormat} />
      </Field>
      <Field label={t('Motifs proposés (un par ligne)')}>
        <textarea rows={4} value={useReasonsText()} onChange={({ target }) => saveReasonsText(target.value)} />
      </Field>
      <Field label={t('Contact écrit dans vos signatures (vide : l’adresse du certificat)')}>
        <input value={useDefaultContact()} onChange={({ target }) => saveDefaultContact(target.value)} />
      </Field>
      <Field label={t('Garder le mot de passe d’un fichier .pfx')}>
        <Select value={keep} options={KEEPINGS} onChange={setKeep} />
      </Field>
      <Field label={t('Vérifier les certificats à la date')}>
        <Select value={validityAt} options={DATES} onChange={setValidityAt} />
      </Field>
      <Checkbox
        label={t('Vérifier les signatures à l’ouverture d’un document signé')}
        checked={verifies}
        onChange={setVerifies}
      />
      <TimestampServersOption />
    </Section>
  );
}
