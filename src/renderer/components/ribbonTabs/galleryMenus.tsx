// The menus of what the user has stored: stamps, signatures and plans.
import { startTransition, useEffect, useState } from 'react';
import type { CustomStamp } from '../../../core/comments/customStamp';
import { t } from '../../i18n';
import type { Named } from '../../state/frame/ribbonInputs';
import { takeSignature } from '../../state/signing/handwrittenSignatures';
import { useStamps } from '../../state/stamps/stampLibrary';
import { provided } from '../../window/feature';
import { useAppWindow, useSlice } from '../../window/hooks';
import { MenuHeading } from '../kit/menus/Menu';
import { StampPreview } from '../kit/pages/StampPreview';
import { MenuChoice, MenuItem } from '../ribbon/RibbonMenu';
import { CommandItem, cmd, Menu, useInputs } from './controls';

const tipOf = ({ label, dynamic }: CustomStamp) =>
  dynamic ? t('{label} (avec date, heure et auteur)', { label }) : label;

function StampGallery({ heading, stamps }: { heading: string; stamps: readonly CustomStamp[] }) {
  const { settings, changeSettings } = useInputs();
  if (stamps.length === 0) return null;
  return (
    <>
      <MenuHeading>{heading}</MenuHeading>
      <div className="ribbon-gallery">
        {stamps.map(stamp => (
          <MenuChoice
            key={stamp.id}
            role="menuitemradio"
            aria-checked={stamp.id === settings.stampId}
            title={tipOf(stamp)}
            onClick={() => changeSettings({ tool: 'stamp', stampId: stamp.id })}
          >
            <StampPreview stamp={stamp} />
          </MenuChoice>
        ))}
      </div>
    </>
  );
}

function StampItems() {
  const { standardStamps } = useInputs();
  return (
    <>
      <StampGallery heading={t('Tampons standard')} stamps={standardStamps?.() ?? []} />
      <StampGallery heading={t('Mes tampons')} stamps={useStamps()} />
      <CommandItem command="stampFromArea" icon="stampFromArea" />
      <CommandItem command="manageStamps" icon="manageStamps" />
    </>
  );
}

export const stampMenu = (
  <Menu
    tool="stamp"
    icon="stamp"
    label={t('Tampon')}
    title={t("Choisir un tampon puis cliquer sur la page pour l'apposer")}
  >
    <StampItems />
  </Menu>
);

function SignatureItems() {
  const app = useAppWindow();
  const { signatures: list, settings, signatureAsComment = false, toggleSignatureAsComment } = useInputs();
  const signatures = list?.() ?? [];
  if (signatures.length === 0)
    return (
      <CommandItem command="manageSignatures" icon="manageSignatures">
        {t('Créer une signature…')}
      </CommandItem>
    );
  const inHand =
    signatures.find(({ id }) => id === settings.signatureId) ?? signatures.find(signature => signature.default);
  return (
    <>
      <MenuHeading>{t('Mes signatures')}</MenuHeading>
      <div className="ribbon-gallery">
        {signatures.map(({ id, label, base64 }) => (
          <MenuChoice
            key={id}
            role="menuitemradio"
            aria-checked={id === inHand?.id}
            title={label}
            onClick={() => takeSignature(app, id)}
          >
            <img src={`data:image/png;base64,${base64}`} alt={label} />
          </MenuChoice>
        ))}
      </div>
      <MenuItem checked={signatureAsComment} onClick={toggleSignatureAsComment}>
        {t('Poser comme commentaire (listée dans le volet Commentaires)')}
      </MenuItem>
      <CommandItem command="manageSignatures" icon="manageSignatures" />
    </>
  );
}

/** Before there is a tool that places them, they are made and kept for visible digital signatures. */
function SignatureControl({ icon }: { icon: 'signature' }) {
  const isPlaced = useSlice(provided, ({ tools }) => tools.has('signature'));
  if (!isPlaced) return cmd('manageSignatures', icon);
  return (
    <Menu
      tool="signature"
      icon={icon}
      label={t('Signature')}
      title={t('Apposer votre signature manuscrite : choisir puis cliquer sur la page')}
    >
      <SignatureItems />
    </Menu>
  );
}

export const signatureMenu = <SignatureControl icon="signature" />;

function PlanItems() {
  const { signaturePlans, signWithPlan, protectionPlans, protectWithPlan } = useInputs();
  const plans = signaturePlans?.() ?? [];
  const [protections, setProtections] = useState<readonly Named[]>([]);
  // The menu is there first, however many there are.
  useEffect(() => {
    protectionPlans?.().then(plans => startTransition(() => setProtections(plans)));
  }, [protectionPlans]);
  return (
    <>
      <MenuHeading>{t('Plans de signature')}</MenuHeading>
      {plans.length === 0 && (
        <p className="hint">
          {t('Aucun plan : créez-en un dans la boîte Signature numérique (Enregistrer comme plan…)')}
        </p>
      )}
      {plans.map(({ id, name, certify }) => (
        <MenuItem key={id} icon="certificate" onClick={() => signWithPlan?.(id)}>
          {certify ? name + t(' (certification)') : name}
        </MenuItem>
      ))}
      {protectionPlans && <MenuHeading>{t('Plans de protection')}</MenuHeading>}
      {protections.map(({ id, name }) => (
        <MenuItem key={id} icon="protect" onClick={() => protectWithPlan?.(id)}>
          {name}
        </MenuItem>
      ))}
    </>
  );
}

export const plansMenu = (
  <Menu
    icon="certificate"
    label={t('Plans')}
    title={t(
      'Signer avec un plan de signature, ou protéger avec un plan de protection (Confidentialité, Aucune modification, Interactif, vos plans)',
    )}
  >
    <PlanItems />
  </Menu>
);
