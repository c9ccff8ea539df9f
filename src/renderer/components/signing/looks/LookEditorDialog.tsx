import './LookEditorDialog.css';
import { useState } from 'react';
import type { PlatformFile } from '../../../../bridge/documents';
import type { Size } from '../../../../core/geometry/geometry';
import { copyName } from '../../../../core/protection/copyName';
import type { SignatureLook } from '../../../../core/signing/looks';
import { newPlanId } from '../../../../core/signing/plans';
import { DEFAULT_SIGNATURE_LOOK, type SignatureLookOptions } from '../../../../core/signing/request';
import type { SignatureLines } from '../../../../core/signing/signatureLines';
import { compact } from '../../../../shared/compact';
import { t } from '../../../i18n';
import { describeLoadError } from '../../../pdf/opening/describeLoadError';
import { canvasToBase64, drawImageFile } from '../../../pdf/pictures/imageFiles';
import { Button } from '../../kit/controls/Button';
import { FileButton } from '../../kit/controls/FileButton';
import { Checkbox, Field, FieldGroup, Row, Select, Trouble } from '../../kit/controls/fields';
import { Dialog } from '../../kit/dialogs/Dialog';
import { Section } from '../../kit/dialogs/Section';
import { SignaturePreview } from './SignaturePreview';

const LINES: readonly [option: Exclude<keyof SignatureLookOptions, 'rtl'>, label: string][] = [
  ['label', t('« Signé numériquement par »')],
  ['name', t('Nom du signataire')],
  ['nameGraphic', t('Nom en grand à gauche (sans signature manuscrite)')],
  ['distinguishedName', t('Nom distinctif du certificat')],
  ['date', t('Date')],
  ['reason', t('Motif')],
  ['location', t('Lieu')],
  ['captions', t('Libellés « Date : », « Motif : », « Lieu : »')],
];

/** In pixels. It is drawn faintly, and kept with the other settings. */
const LARGEST_LOGO = 600;

interface LookEditorDialogProps {
  looks: readonly SignatureLook[];
  /** What the preview shows. */
  sample: SignatureLines;
  /** The handwritten signature, as PNG in base64. */
  image?: string;
  /** Of the signature as it will be seen, in points. */
  size?: Size;
  /** With all changes, and the id of the look that the user wants to use. */
  onClose(looks: SignatureLook[], picked?: string): void;
}

/** « Apparences de la signature » */
export function LookEditorDialog({ looks: stored, sample, image, size, onClose }: LookEditorDialogProps) {
  const [looks, setLooks] = useState(stored);
  const [currentId, setCurrentId] = useState(stored[0]?.id);
  const current = looks.find(({ id }) => id === currentId);

  function add(look: Omit<SignatureLook, 'id'>) {
    const id = newPlanId();
    setLooks([...looks, { ...look, id }]);
    setCurrentId(id);
  }
  function remove(removed: SignatureLook) {
    const left = looks.filter(look => look !== removed);
    setLooks(left);
    setCurrentId(left[0]?.id);
  }
  const change = (changed: SignatureLook) => setLooks(looks.map(look => (look === current ? changed : look)));
  // A look without a name could not be chosen from a list.
  const close = (picked?: string) =>
    onClose(
      looks.map((look, index) => ({ ...look, name: look.name.trim() || numbered(index + 1) })),
      picked,
    );

  return (
    <Dialog
      title={t('Apparences de la signature')}
      onClose={() => close()}
      closeLabel={t('Fermer')}
      answer={current && { label: t('Utiliser cette apparence'), give: () => close(currentId) }}
    >
      <Row>
        <Select
          aria-label={t('Apparence')}
          value={currentId}
          options={
            looks.length
              ? looks.map(({ id, name }) => ({ value: id as string | undefined, label: name }))
              : [{ value: undefined, label: t('Aucune apparence enregistrée') }]
          }
          onChange={setCurrentId}
        />
        <Button
          title={t('Nouvelle apparence, partant de l’apparence standard')}
          onClick={() => add({ name: numbered(looks.length + 1), look: DEFAULT_SIGNATURE_LOOK })}
        >
          {t('Nouvelle')}
        </Button>
        {current && (
          <>
            <Button
              title={t('Nouvelle apparence, partant de celle-ci')}
              onClick={() =>
                add({
                  ...current,
                  name: copyName(
                    current.name,
                    looks.map(({ name }) => name),
                  ),
                })
              }
            >
              {t('Reproduire')}
            </Button>
            <Button onClick={() => remove(current)}>{t('Supprimer')}</Button>
          </>
        )}
      </Row>
      {current && (
        <>
          <LookFields key={current.id} look={current} onChange={change} />
          <SignaturePreview look={current.look} logo={current.logo} image={image} values={sample} size={size} />
        </>
      )}
    </Dialog>
  );
}

const numbered = (n: number) => t('Apparence {n}', { n });

interface LookFieldsProps {
  look: SignatureLook;
  onChange(look: SignatureLook): void;
}

function LookFields({ look: named, onChange }: LookFieldsProps) {
  const { name, look, logo } = named;
  const changeOptions = (change: Partial<SignatureLookOptions>) =>
    onChange({ ...named, look: compact({ ...look, ...change }) });
  return (
    <>
      <Field label={t('Nom')}>
        <input value={name} onChange={({ target }) => onChange({ ...named, name: target.value })} />
      </Field>
      <Section icon="eye" title={t('Lignes affichées')}>
        <div className="look-lines">
          {LINES.map(([option, label]) => (
            <Checkbox
              key={option}
              label={label}
              checked={look[option]}
              onChange={isOn => changeOptions({ [option]: isOn })}
            />
          ))}
        </div>
      </Section>
      <Field label={t('Sens du texte')}>
        <Select
          value={!!look.rtl}
          title={look.rtl ? t('Image ou nom en grand à droite, lignes alignées à droite') : undefined}
          options={[
            { value: false, label: t('De gauche à droite') },
            { value: true, label: t('De droite à gauche') },
          ]}
          onChange={rtl => changeOptions({ rtl: rtl || undefined })}
        />
      </Field>
      <LogoField logo={logo} onChange={logo => onChange(compact({ ...named, logo }))} />
    </>
  );
}

function LogoField({ logo, onChange }: { logo?: string; onChange(logo: string | undefined): void }) {
  const [trouble, setTrouble] = useState('');
  async function read(file: PlatformFile) {
    try {
      setTrouble('');
      onChange((await canvasToBase64(await drawImageFile(file, LARGEST_LOGO))).base64);
    } catch (error) {
      setTrouble(describeLoadError(error));
    }
  }
  return (
    <>
      <FieldGroup label={t('Logo en fond')}>
        <FileButton
          accept=".png,.jpg,.jpeg"
          label={t('Choisir une image…')}
          title={t('Logo (PNG ou JPEG)')}
          onFile={file => void read(file)}
        />
        {logo ? (
          <Button onClick={() => onChange(undefined)}>{t('Retirer le logo')}</Button>
        ) : (
          <span className="hint">{t('Aucun fichier choisi')}</span>
        )}
      </FieldGroup>
      <Trouble>{trouble}</Trouble>
    </>
  );
}
