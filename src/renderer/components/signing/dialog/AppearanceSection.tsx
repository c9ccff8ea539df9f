import { type ReactNode, useState } from 'react';
import type { Size } from '../../../../core/geometry/geometry';
import type { HandwrittenSignature, SignatureLook } from '../../../../core/signing/looks';
import { type CertificateInfo, DEFAULT_SIGNATURE_LOOK } from '../../../../core/signing/request';
import { t } from '../../../i18n';
import { Button } from '../../kit/controls/Button';
import { Field, RadioGroup, Row, Select, Trouble } from '../../kit/controls/fields';
import { Section } from '../../kit/dialogs/Section';
import HandwrittenHost from '../handwritten/HandwrittenHost';
import { LookEditorDialog } from '../looks/LookEditorDialog';
import { SignaturePreview } from '../looks/SignaturePreview';
import type { Placing, SignatureForm } from './signatureForm';

export const NO_ZONE = t('Tracez sur la page la zone où la signature apparaîtra.');

interface AppearanceSectionProps {
  /** Null while the document is still being prepared. */
  placing: Placing | null;
  /** What is said of the traced zone. */
  zoneText: string | null;
  hidesSigned: boolean;
  /** Of the signature, as it will be seen. */
  size: Size;
  form: SignatureForm;
  certificate: CertificateInfo | undefined;
  looks: readonly SignatureLook[];
  look: SignatureLook | undefined;
  images: readonly HandwrittenSignature[];
  image: HandwrittenSignature | undefined;
  onChange(change: Partial<SignatureForm>): void;
  /** Of what is kept for the next signature. */
  onChoose(change: Partial<SignatureForm>): void;
  /** What the user has made of the looks that he saw, and the one that he wants. */
  onLooks(seen: readonly SignatureLook[], edited: readonly SignatureLook[], picked?: string): void;
  onTrace(): void;
}

export function AppearanceSection({ placing, form, onChoose, ...rest }: AppearanceSectionProps) {
  if (!placing)
    return (
      <Section icon="eye" title={t('Apparence')}>
        <p className="hint" role="status">
          {t('Préparation du document…')}
        </p>
      </Section>
    );
  const { isVisible, maySee } = placing;
  return (
    <Section icon="eye" title={t('Apparence')}>
      <RadioGroup
        label={t('Apparence de la signature')}
        value={isVisible}
        options={[
          {
            value: false,
            label: t('Invisible'),
            title: t('La signature n’apparaît pas sur les pages ; elle se voit dans le volet Signatures.'),
          },
          {
            value: true,
            label: t('Visible sur la page'),
            disabled: !maySee,
            title: maySee
              ? t('Cadre sur la page avec le nom du signataire, la date, le motif et le lieu.')
              : t('Document certifié sans champ de signature prévu.'),
          },
        ]}
        onChange={visible => onChoose({ visible })}
      />
      {isVisible && <VisibleSignature placing={placing} form={form} onChoose={onChoose} {...rest} />}
    </Section>
  );
}

function VisibleSignature({
  placing: { fields, chosen, mayTrace },
  zoneText,
  hidesSigned,
  size,
  form,
  certificate,
  looks,
  look,
  images,
  image,
  onChange,
  onChoose,
  onLooks,
  onTrace,
}: AppearanceSectionProps & { placing: Placing }) {
  const [now] = useState(() => new Date());
  const [edited, setEdited] = useState<readonly SignatureLook[] | null>(null);
  const [drawing, setDrawing] = useState(false);
  const values = {
    name: certificate?.name ?? t('Signataire'),
    email: certificate?.email,
    reason: form.reason,
    location: form.location,
    date: now,
  };
  const places = [
    ...fields.map(({ name, page }) => ({
      value: name as string | null,
      label: t('Champ « {name} » (page {x})', { name, x: page + 1 }),
    })),
    ...(mayTrace ? [{ value: null, label: t('Zone à tracer sur la page') }] : []),
  ];
  return (
    <>
      {fields.length > 0 && (
        <Field label={t('Emplacement')}>
          <Select value={chosen} options={places} onChange={place => onChange({ place })} />
        </Field>
      )}
      {chosen === null && (
        <Row className="signature-line">
          {zoneText && <Hint>{zoneText}</Hint>}
          <Button title={NO_ZONE} onClick={onTrace}>
            {zoneText ? t('Retracer la zone…') : t('Tracer la zone…')}
          </Button>
        </Row>
      )}
      {chosen === null && hidesSigned && (
        <Trouble>
          {t(
            'Cette zone cache une partie du document : il serait signalé comme modifié depuis les signatures précédentes. Tracez-la plutôt sur un endroit vide.',
          )}
        </Trouble>
      )}
      {!mayTrace && (
        <Hint>
          {t('Document certifié : la signature visible ne peut aller que dans un champ prévu par son auteur.')}
        </Hint>
      )}
      <Field label={t('Image')}>
        <Select
          value={image?.id}
          options={[
            { value: undefined, label: t('Aucune (texte seul)') },
            ...images.map(({ id, label }) => ({ value: id, label: t('Signature manuscrite « {label} »', { label }) })),
          ]}
          onChange={imageId => onChoose({ imageId })}
        />
      </Field>
      {!images.length && (
        <Row>
          <Button onClick={() => setDrawing(true)}>{t('Créer votre signature manuscrite…')}</Button>
        </Row>
      )}
      <Row className="signature-line">
        <Select
          label={t('Apparence')}
          value={look?.id}
          options={[
            { value: undefined, label: t('Standard') },
            ...looks.map(({ id, name }) => ({ value: id, label: name })),
          ]}
          onChange={lookId => onChange({ lookId })}
        />
        <Button onClick={() => setEdited(looks)}>{t('Apparences…')}</Button>
      </Row>
      <SignaturePreview
        look={look?.look ?? DEFAULT_SIGNATURE_LOOK}
        logo={look?.logo}
        image={image?.base64}
        values={values}
        size={size}
      />
      {drawing && (
        <HandwrittenHost
          onCreated={imageId => {
            setDrawing(false);
            onChoose({ imageId });
          }}
          onClose={() => setDrawing(false)}
        />
      )}
      {edited && (
        <LookEditorDialog
          looks={edited}
          sample={values}
          image={image?.base64}
          size={size}
          onClose={(looks, picked) => {
            setEdited(null);
            onLooks(edited, looks, picked);
          }}
        />
      )}
    </>
  );
}

const Hint = ({ children }: { children: ReactNode }) => <p className="hint">{children}</p>;
