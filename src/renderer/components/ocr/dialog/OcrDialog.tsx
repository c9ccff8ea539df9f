/*
 * Lets the user set up a recognition: pages, existing text and language in one block, detection
 * and preparation in the other. The whole choice is one state of `OcrDialog`, and the parts get it
 * with a callback that merges their changed fields into it. Nothing is passed on while the user
 * edits; the answer button gives the current choice to `onRun`, whereas `onClose` gets nothing.
 */
import { useState } from 'react';
import { usesFrench } from '../../../../core/ocr/languages/ocrLanguages';
import type { OcrChoice } from '../../../../core/ocr/ocrChoice';
import type { PageOffer } from '../../../../core/pages/pageChoice';
import { t } from '../../../i18n';
import { Checkbox, RadioGroup } from '../../kit/controls/fields';
import { PageFields } from '../../kit/controls/PageFields';
import { Dialog } from '../../kit/dialogs/Dialog';
import { Section } from '../../kit/dialogs/Section';
import { OcrLanguageSelect } from '../../kit/ocrLanguages/OcrLanguageSelect';
import { DetectionFields } from './DetectionFields';

interface OcrDialogProps {
  initial: OcrChoice;
  offer: PageOffer;
  onRun(choice: OcrChoice): void;
  onClose(): void;
}

export function OcrDialog({ initial, offer, onRun, onClose }: OcrDialogProps) {
  // `initial` counts at the first render only; a later value of the prop doesn't reset what the
  // user has changed.
  const [choice, setChoice] = useState(initial);
  // The scope and the page field differ in one name: 'selection' is shown as 'selected' and turned
  // back on a change. 'textless' passes as it is, and whatever else the field reports becomes
  // 'all', so no other value can get into the scope.
  const { scope } = choice;
  // Merges into the choice of this render, so one event should make one call: of two, the second
  // would start from the old choice and undo the first.
  const change = (changed: Partial<OcrChoice>) => setChoice({ ...choice, ...changed });
  return (
    <Dialog
      title={t('Reconnaître le texte (OCR)')}
      size="medium"
      className="dialog-columns"
      onClose={onClose}
      answer={{ label: t('Reconnaître'), give: () => onRun(choice), autoFocus: true }}
    >
      <div>
        <Section icon="pages" title={t('Pages')}>
          <PageFields<'textless'>
            label={t('Pages')}
            offer={offer}
            value={{ which: scope === 'selection' ? 'selected' : scope, range: '', parity: 'all' }}
            onChange={({ which }) =>
              change({ scope: which === 'selected' ? 'selection' : which === 'textless' ? which : 'all' })
            }
            choices={{ all: t('Toutes les pages'), selected: true }}
            more={[{ value: 'textless', label: t('Pages scannées (sans texte)') }]}
            outcome={scope === 'textless' && t('Les pages dont tout le texte est lisible ne changent pas.')}
          />
        </Section>
        {scope !== 'textless' && <ExistingText choice={choice} onChange={change} />}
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

/**
 * A part reads the whole choice, because a control may depend on other fields, but reports only
 * the fields that it changes.
 */
interface PartProps {
  choice: OcrChoice;
  onChange(changed: Partial<OcrChoice>): void;
}

/**
 * Not drawn while the scope is 'textless'. The value of `existing` stays in the choice all the
 * same, and comes back when another scope is picked.
 */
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
  // Makes the checkbox of one flag, reporting `{ deskew: false }` for instance through the
  // computed key. Two flags depend on something else: 'straighten' on `deskew`, 'dictionary' on a
  // language that uses French. Disabling doesn't untick: when `deskew` goes off, a `straighten`
  // that was on stays on in the choice.
  const flag = (
    field: 'autoOrient' | 'deskew' | 'straighten' | 'clean' | 'reject' | 'verify' | 'dictionary',
    label: string,
    title?: string,
  ) => (
    <Checkbox
      label={label}
      title={title}
      checked={!!choice[field]}
      disabled={(field === 'straighten' && !choice.deskew) || (field === 'dictionary' && !usesFrench(choice.language))}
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
      {flag(
        'dictionary',
        t('… y compris les mots absents du dictionnaire français'),
        t(
          'Un mot lu avec assurance mais inconnu du dictionnaire (« cornmune ») est souvent une erreur de lecture : il est montré aussi par le vérificateur. Le dictionnaire personnel est pris en compte.',
        ),
      )}
    </div>
  );
}
