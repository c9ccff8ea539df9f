import './SignatureDialog.css';
import { useRef, useState } from 'react';
import type { HandwrittenSignature } from '../../../../core/signing/looks';
import { t, ts } from '../../../i18n';
import { describeLoadError } from '../../../pdf/opening/describeLoadError';
import { pickImageFile } from '../../../pdf/pictures/imageFiles';
import { useAppWindow } from '../../../window/hooks';
import { Button } from '../../kit/controls/Button';
import { Checkbox, Field, RadioGroup, Row, Select, Trouble } from '../../kit/controls/fields';
import { Dialog } from '../../kit/dialogs/Dialog';
import { Heading } from '../../kit/dialogs/Section';
import { InkSurface } from './InkSurface';
import { INK_COLORS, type Ink, inkSurface, SCRIPT_FONTS, STROKE_WIDTHS, type Stroke, type TypedName } from './ink';
import { KeptSignatures, type KeptSignaturesProps } from './KeptSignatures';
import { cropToPng, type SignaturePicture, signatureFromFile } from './signaturePictures';

/** What changes the list fails with a sentence when it can't be kept. */
interface SignatureDialogProps extends KeptSignaturesProps {
  onCreate(signature: HandwrittenSignature): void;
  onClose(): void;
}

type Mode = 'draw' | 'type' | 'image';

const MODES: readonly { value: Mode; label: string }[] = [
  { value: 'draw', label: t('Dessiner') },
  { value: 'type', label: t('Taper') },
  { value: 'image', label: t('Image') },
];
const DRAWN = t('Signature dessinée');
const NOTHING_TYPED: TypedName = {
  text: '',
  font: SCRIPT_FONTS[0],
  bold: false,
  italic: false,
  color: INK_COLORS[0]?.value ?? '',
};

/** « Mes signatures » */
export function SignatureDialog({ onCreate, onClose, ...kept }: SignatureDialogProps) {
  const { signatures, onDelete, onRename, onDefault } = kept;
  const { platform } = useAppWindow();
  const [mode, setMode] = useState<Mode>('draw');
  const [strokes, setStrokes] = useState<readonly Stroke[]>([]);
  const [typed, setTyped] = useState(NOTHING_TYPED);
  const [width, setWidth] = useState(3);
  const [name, setName] = useState('');
  const [trouble, setTrouble] = useState('');
  const [said, setSaid] = useState('');
  const working = useRef(false);
  const ink: Ink = mode === 'type' ? typed : strokes;
  const { color } = typed;
  const changeTyped = (change: Partial<TypedName>) => setTyped({ ...typed, ...change });

  function clear() {
    setStrokes([]);
    changeTyped({ text: '' });
  }

  async function attempt(action: () => unknown) {
    // A double click makes one signature.
    if (working.current) return;
    working.current = true;
    setTrouble('');
    setSaid('');
    try {
      await action();
    } catch (error) {
      setTrouble(describeLoadError(error));
    }
    working.current = false;
  }

  function keep(picture: SignaturePicture | null, proposed: string) {
    if (!picture) throw new Error(t('La signature est vide.'));
    onCreate({
      id: `sig-${crypto.randomUUID()}`,
      label: name.trim() || proposed,
      ...picture,
      ...(signatures.length === 0 && { default: true }),
    });
    setName('');
    clear();
    setSaid(t('Signature enregistrée. Pour l’apposer, ouvrez un document, puis choisissez Protection › Signature.'));
  }
  const keepInk = async () => keep(await cropToPng(inkSurface(ink)), mode === 'type' ? typed.text.trim() : DRAWN);
  async function keepFile() {
    const file = await pickImageFile(platform, t('Image de la signature (PNG ou JPEG)'));
    if (file) keep(await signatureFromFile(file), file.name.replace(/\.[^.]*$/, ''));
  }

  const missing =
    mode === 'draw'
      ? !strokes.length && t('Dessinez votre signature.')
      : !typed.text.trim() && t('Saisissez votre nom.');

  return (
    <Dialog
      title={t('Mes signatures')}
      onClose={onClose}
      stays={strokes.length > 0}
      closeLabel={t('Fermer')}
      answer={
        mode === 'image'
          ? undefined
          : { label: t('Enregistrer cette signature'), give: () => attempt(keepInk), refusal: missing }
      }
    >
      <div className="signature-modes">
        <RadioGroup
          label={t('Mes signatures')}
          value={mode}
          options={MODES}
          onChange={chosen => {
            setMode(chosen);
            clear();
          }}
        />
      </div>
      {mode === 'type' && <TypedFields typed={typed} onChange={changeTyped} />}
      {mode === 'image' ? (
        <>
          <Row>
            <Button onClick={() => void attempt(keepFile)}>{t('Choisir une image (PNG, ou JPEG scanné)…')}</Button>
          </Row>
          <p className="hint">
            {t('Une signature scannée sur fond blanc (JPEG) est détourée : le blanc devient transparent.')}
          </p>
        </>
      ) : (
        <>
          <InkSurface
            ink={ink}
            pen={mode === 'draw' ? { color, width } : undefined}
            onStroke={stroke => setStrokes(before => [...before, stroke])}
          />
          <Row>
            <Select label={t('Encre')} value={color} options={INK_COLORS} onChange={color => changeTyped({ color })} />
            {mode === 'draw' && (
              <Select
                label={t('Trait')}
                value={width}
                options={STROKE_WIDTHS.map(value => ({ value, label: t('{n} px', { n: value }) }))}
                onChange={setWidth}
              />
            )}
            <span className="spacer" />
            <Button onClick={clear}>{ts('Effacer', 'Effacer (le dessin)')}</Button>
          </Row>
          <Field label={t('Nom')}>
            <input
              value={name}
              placeholder={mode === 'draw' ? DRAWN : typed.text.trim() || t('Signature')}
              onChange={({ target }) => setName(target.value)}
            />
          </Field>
        </>
      )}
      <Trouble>{trouble}</Trouble>
      {said && <p role="status">{said}</p>}
      <Heading icon="pen">{t('Signatures enregistrées sur ce poste')}</Heading>
      <KeptSignatures
        {...kept}
        onDelete={id => void attempt(() => onDelete(id))}
        onRename={(id, label) => void attempt(() => onRename(id, label))}
        onDefault={id => void attempt(() => onDefault(id))}
      />
    </Dialog>
  );
}

function TypedFields({ typed, onChange }: { typed: TypedName; onChange(change: Partial<TypedName>): void }) {
  const { text, font, bold, italic } = typed;
  return (
    <>
      <input
        aria-label={t('Votre nom')}
        placeholder={t('Votre nom')}
        value={text}
        onChange={({ target }) => onChange({ text: target.value })}
      />
      <div className="signature-modes">
        <RadioGroup
          label={t('Police')}
          value={font}
          options={SCRIPT_FONTS.map(name => ({
            value: name as string,
            label: <span style={{ fontFamily: `"${name}", cursive` }}>{name}</span>,
          }))}
          onChange={font => onChange({ font })}
        />
      </div>
      <Row>
        <Checkbox label={t('Gras')} checked={bold} onChange={bold => onChange({ bold })} />
        <Checkbox label={t('Italique')} checked={italic} onChange={italic => onChange({ italic })} />
      </Row>
    </>
  );
}
