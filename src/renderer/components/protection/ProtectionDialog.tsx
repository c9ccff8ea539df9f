import './ProtectionDialog.css';
import { type ReactNode, useState } from 'react';
import { usedAlgorithm } from '../../../core/pdf/encryption/passwordBytes';
import { ALGORITHM_LABELS, isWeakAlgorithm, protectionSummary } from '../../../core/protection/plans/labels';
import type { Algorithm, DocumentSecurity, Scope } from '../../../core/protection/security';
import { t } from '../../i18n';
import { useProtectionPlans } from '../../state/protection/protectionPlans';
import { Button } from '../kit/controls/Button';
import { Checkbox, optionsOf, Row, Select, Trouble } from '../kit/controls/fields';
import { KeptPassword } from '../kit/controls/KeptPassword';
import { translated } from '../kit/controls/listOptions';
import { Dialog } from '../kit/dialogs/Dialog';
import { Section } from '../kit/dialogs/Section';
import { useAttempt } from '../kit/dialogs/useAttempt';
import { PermissionChecks } from './PermissionChecks';
import { PlanChoice } from './PlanChoice';
import {
  checkedSecurity,
  lacksOpenPassword,
  losesOwnerPassword,
  type ProtectionForm,
  startingForm,
  withPlan,
} from './protectionForm';

interface ProtectionDialogProps {
  /** The protection in force. */
  value: DocumentSecurity | null;
  /** The plan to start from. */
  planId?: string | undefined;
  /** What it does to the document that is open. */
  notes?: ReactNode;
  /**
   * The dialog is for a print profile, which encrypts whole documents, with AES. The page does not know its stored
   * passwords.
   */
  forProfile?: boolean;
  /** Null removes the protection. */
  onApply(security: DocumentSecurity | null): void;
  /** Called also after `onApply`. */
  onClose(): void;
}

const SCOPES: Record<Scope, string> = {
  all: t('Tout le document'),
  allButMetadata: t('Tout sauf les métadonnées'),
  attachments: t('Seulement les pièces jointes'),
};

export default function ProtectionDialog(props: ProtectionDialogProps) {
  const { value, planId, notes, forProfile = false, onApply, onClose } = props;
  const plans = useProtectionPlans().filter(({ certificates }) => !certificates);
  const [chosenId, setChosenId] = useState(planId);
  const chosen = plans.find(({ id }) => id === chosenId);
  const [form, setForm] = useState(() => startingForm(value, chosen));
  const [kept, setKept] = useState({ open: forProfile && !!form.open, owner: forProfile && !!form.owner });
  const { trouble, attempt } = useAttempt();
  const { open, restrict, permissions, algorithm, scope } = form;
  const change = (change: Partial<ProtectionForm>) => setForm(form => ({ ...form, ...change }));
  const openPassword = !!open || lacksOpenPassword(value) || !!chosen?.openPassword;
  const isWeak = isWeakAlgorithm(algorithm);
  const summary =
    restrict || openPassword
      ? protectionSummary({ openPassword, restrict, permissions, algorithm: usedAlgorithm(form) })
      : [t('Aucune protection.')];

  function apply(security: DocumentSecurity | null) {
    onApply(security);
    onClose();
  }
  const choosePlan = (id: string | undefined) =>
    attempt(() => {
      setChosenId(id);
      const plan = plans.find(plan => plan.id === id);
      if (!plan) return;
      const planned = withPlan(form, plan);
      setForm(forProfile && isWeakAlgorithm(planned.algorithm) ? { ...planned, algorithm: 'AES-256' } : planned);
    });
  const [first, setFirst] = useState(restrict && (!!open || !chosen?.openPassword) ? 'owner' : 'open');
  const password = (field: 'open' | 'openAgain' | 'owner' | 'ownerAgain', placeholder: string, label = placeholder) => (
    <input
      type="password"
      autoComplete="off"
      // biome-ignore lint/a11y/noAutofocus: the dialog asks for passwords
      autoFocus={field === first}
      aria-label={label}
      placeholder={placeholder}
      value={form[field]}
      onChange={({ target }) => change({ [field]: target.value })}
    />
  );
  const keptPassword = (which: 'open' | 'owner', label: string) => (
    <KeptPassword
      label={label}
      onReplace={() => {
        setFirst(which);
        setKept({ ...kept, [which]: false });
        change({ [which]: '', [`${which}Again`]: '' });
      }}
    />
  );

  return (
    <Dialog
      title={t('Protection par mot de passe')}
      size="medium"
      onClose={onClose}
      answer={{ label: t('Appliquer'), give: () => attempt(() => apply(checkedSecurity(form, chosen, value))) }}
      aside={
        <>
          {value && <Button onClick={() => apply(null)}>{t('Supprimer la protection')}</Button>}
          <Trouble>{trouble}</Trouble>
        </>
      }
    >
      <p className="hint">
        {t('Chiffrement appliqué à l’enregistrement. Conservez vos mots de passe : ils ne peuvent pas être retrouvés.')}
      </p>
      {notes}
      <PlanChoice
        plans={plans}
        chosen={chosen}
        form={form}
        onChoose={choosePlan}
        onSaved={setChosenId}
        attempt={attempt}
      />

      <Section icon="lock" title={t('Mot de passe d’ouverture')}>
        <Row className="protection-passwords">
          {kept.open ? (
            keptPassword('open', t('Mot de passe d’ouverture'))
          ) : (
            <>
              {password(
                'open',
                chosen?.openPassword ? t('Mot de passe') : t('Mot de passe (vide : pas de mot de passe)'),
                t('Mot de passe d’ouverture'),
              )}
              {password('openAgain', t('Confirmation'), t('Confirmation du mot de passe d’ouverture'))}
            </>
          )}
        </Row>
        {lacksOpenPassword(value) && (
          <p className="hint">
            {t(
              'Ce fichier a un mot de passe d’ouverture qui n’est pas connu ici. Il reste valable tant que la protection ne change pas.',
            )}
          </p>
        )}
        <Checkbox
          label={t('Restreindre les droits (impression, copie, modification…)')}
          checked={restrict}
          onChange={restrict => change({ restrict })}
        />
        {restrict && (
          <div className="protection-rights">
            <Row className="protection-passwords">
              {kept.owner ? (
                keptPassword('owner', t('Mot de passe propriétaire'))
              ) : (
                <>
                  {password('owner', t('Mot de passe propriétaire'))}
                  {password('ownerAgain', t('Confirmation'), t('Confirmation du mot de passe propriétaire'))}
                </>
              )}
            </Row>
            <p className="hint">
              {t(
                'Le mot de passe propriétaire est celui des droits : il lève les limites ci-dessous. Ne le donnez pas aux lecteurs.',
              )}
            </p>
            <p className="hint">{t('Autoriser :')}</p>
            <PermissionChecks value={permissions} onChange={permissions => change({ permissions })} />
          </div>
        )}
        {[open, restrict ? form.owner : ''].some(password => password !== password.trim()) && (
          <p className="hint" role="status">
            {t('Un mot de passe commence ou finit par une espace, qu’il faudra taper aussi pour ouvrir le document.')}
          </p>
        )}
      </Section>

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

      <Section icon="eye" title={t('Récapitulatif')}>
        <ul className="protection-summary">
          {summary.map(line => (
            <li key={line}>{line}</li>
          ))}
        </ul>
        {losesOwnerPassword(form, value) && (
          <Trouble>
            {t(
              'Ce fichier a aussi un mot de passe propriétaire, qui n’est pas connu ici. Avec ces réglages il ne vaudra plus : pour le garder, restreignez les droits et saisissez-le.',
            )}
          </Trouble>
        )}
      </Section>
    </Dialog>
  );
}
