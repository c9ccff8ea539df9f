import { useState } from 'react';
import type { OcrChoice } from '../../../../core/ocr/ocrChoice';
import { t } from '../../../i18n';
import { Button } from '../../kit/Button';
import { Dialog } from '../../kit/Dialog';
import { Checkbox, RadioGroup } from '../../kit/fields';
import { OcrLanguageSelect } from '../../kit/ocrLanguages/OcrLanguageSelect';
import { Section } from '../../kit/Section';
import { DetectionFields } from './DetectionFields';

interface OcrDialogProps {
  initial: OcrChoice;
  /** How many pages are selected. */
  selected: number;
  onRun(choice: OcrChoice): void;
  onClose(): void;
}

export function OcrDialog({ initial, selected, onRun, onClose }: OcrDialogProps) {
  const [choice, setChoice] = useState(initial);
  const change = (changed: Partial<OcrChoice>) => setChoice({ ...choice, ...changed });
  const run = () => onRun(choice);
  const footer = (
    <>
      <Button onClick={onClose}>{t('Annuler')}</Button>
      <Button kind="primary" autoFocus onClick={run}>
        {t('Reconnaître')}
      </Button>
    </>
  );
  return (
    <Dialog
      title={t('Reconnaître le texte (OCR)')}
      size="medium"
      className="dialog-columns"
      footer={footer}
      onClose={onClose}
      onEnter={run}
    >
      <div>
        <Section icon="pages" title={t('Pages')}>
          <RadioGroup<OcrChoice['scope']>
            label={t('Pages')}
            value={choice.scope}
            options={[
              { value: 'textless', label: t('Pages scannées (sans texte)') },
              { value: 'all', label: t('Toutes les pages') },
              {
                value: 'selection',
                label: t('Pages sélectionnées ({x})', { x: selected }),
                disabled: selected === 0,
              },
            ]}
            onChange={scope => change({ scope })}
          />
        </Section>
        {choice.scope !== 'textless' && <ExistingText choice={choice} onChange={change} />}
        <Section icon="globe" title={t('Langue')}>
          <OcrLanguageSelect label={t('Langue')} value={choice.language} onChange={language => change({ language })} />
        </Section>
      </div>
      <div>
        <DetectionFields value={choice.detection} onChange={detection => change({ detection })} />
        <Preparation choice={choice} onChange={change} />
      </div>
    </Dialog>
  );
}

interface PartProps {
  choice: OcrChoice;
  onChange(changed: Partial<OcrChoice>): void;
}

const ExistingText = ({ choice: { existing }, onChange }: PartProps) => (
  <Section icon="text" title={t('Pages qui ont déjà du texte')}>
    <RadioGroup<OcrChoice['existing']>
      label={t('Pages qui ont déjà du texte')}
      value={existing}
      options={[
        {
          value: 'images',
          label: t('Lire seulement le texte des images (le texte existant est gardé)'),
          title: t(
            'Le texte existant est gardé ; seuls les mots lus dans les images de la page (signature, tampon, pièce scannée collée) sont ajoutés.',
          ),
        },
        {
          value: 'replace',
          label: t('Remplacer leur texte (la page devient une image, puis est relue)'),
          title: t(
            "Pour un texte faux ou illisible (mauvais OCR d'un scanner, carrés) : la page devient son image, puis elle est relue. Le texte d'origine est perdu.",
          ),
        },
      ]}
      onChange={existing => onChange({ existing })}
    />
  </Section>
);

function Preparation({ choice, onChange }: PartProps) {
  const flag = (
    field: 'autoOrient' | 'deskew' | 'straighten' | 'clean' | 'reject' | 'verify',
    label: string,
    title?: string,
  ) => (
    <Checkbox
      label={label}
      title={title}
      checked={!!choice[field]}
      disabled={field === 'straighten' && !choice.deskew}
      onChange={on => onChange({ [field]: on })}
    />
  );
  return (
    <div>
      {flag('autoOrient', t('Orientation automatique (pages scannées à l’envers ou de côté : retournées)'))}
      {flag('deskew', t('Redresser les pages scannées de travers avant la lecture'))}
      {flag(
        'straighten',
        t('… et redresser aussi l’image dans le PDF'),
        t(
          "La page de travers est remplacée par son image redressée (page numérisée seulement : le texte et les dessins d'origine deviennent une image).",
        ),
      )}
      {flag(
        'clean',
        t('Nettoyer l’image des pages numérisées (bords noirs, petites taches)'),
        t(
          "Pages numérisées : les bords noirs laissés par le scanner et les poussières isolées sont effacés de l'image (la page devient une image nettoyée).",
        ),
      )}
      {flag('reject', t('Marquer les mots illisibles par « ~ » (sinon omis)'))}
      {flag('verify', t('Vérifier ensuite les mots douteux'))}
    </div>
  );
}
