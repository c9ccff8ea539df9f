/*
 * Shows the operations a batch can do to its files and reports each change as part of
 * BatchChoices. Simple operations are switched in place, while those with more settings are edited
 * in OptionDialog and count as on when they hold a value. A reason, drawn from the output format
 * or from another choice, disables a box without writing anything. The batch options built from
 * the same settings also tell BatchOrder which operations are active.
 */
import { needsTags } from '../../../../core/metadata/standard';
import './operations.css';
import { type ReactNode, useState } from 'react';
import { activeCommands } from '../../../../core/batch/activeCommands';
import type { BatchChoices, SequenceSettings } from '../../../../core/batch/sequence';
import { sequenceBatchOptions } from '../../../../core/batch/sequenceBatchOptions';
import { isConversion, isPdfOutput } from '../../../../core/document/outputs';
import { OPTIMIZE_LEVELS } from '../../../../core/reduction/levels';
import { t } from '../../../i18n';
import { ocrLanguage } from '../../../state/ocr/ocr';
import { useAppWindow } from '../../../window/hooks';
import { Button } from '../../kit/controls/Button';
import { Checkbox, Row, Select } from '../../kit/controls/fields';
import { Section } from '../../kit/dialogs/Section';
import { OcrLanguageSelect } from '../../kit/ocrLanguages/OcrLanguageSelect';
import { BatchOrder } from './BatchOrder';
import { OptionDialog, type OptionId, type Options } from './OptionDialog';
import { RedactionFields } from './RedactionFields';
import { ScanFields } from './ScanFields';
import { OPTION_LABELS, summaryOf } from './summaries';

interface OperationsSectionProps {
  value: BatchChoices;
  onChange(change: Partial<BatchChoices>): void;
}

/** What can be done to every file. What the output doesn't allow is dim, and comes back as it was with another one. */
export function OperationsSection({ value, onChange }: OperationsSectionProps) {
  const app = useAppWindow();
  // Names the option whose dialog is open, null for none. Opening it changes no setting; the value
  // is stored when the dialog applies it.
  const [editing, setEditing] = useState<OptionId | null>(null);
  const { settings, security, signature } = value;
  // `ocr` says in one value whether text is recognised and in which language: null is off, and
  // ticking the box takes the language from the window's `ocrLanguage` state. Redaction works
  // otherwise, with an `on` flag beside its fields, so unticking it keeps what was entered.
  const { output, ocr } = settings;
  // `settings` is a single key of BatchChoices, so the unchanged ones are spread in: { ocr: null }
  // sent alone would stand for the whole settings. It builds on the settings of this render, so
  // changes that belong together go in one call.
  const change = (changed: Partial<SequenceSettings>) => onChange({ settings: { ...settings, ...changed } });
  // Puts all options in one object that can be read by id, although security and signature lie
  // beside the settings in BatchChoices. `setOption` makes the same distinction when it writes
  // them back.
  const options: Options = { ...settings, security, signature };
  const setOption = (id: OptionId, option: Options[OptionId]) =>
    id === 'security' || id === 'signature' ? onChange({ [id]: option }) : change({ [id]: option });

  // Dims recognition and the preparation of scans, the two that don't depend on `pdfOnly`.
  const isCopy = output === 'pdfcopy';
  // One value serves as both lock and explanation: undefined leaves an operation open, a sentence
  // disables it and is shown as its tooltip. Where an operation has a second reason, `??` lets
  // this one come first.
  const pdfOnly = isPdfOutput(output) ? undefined : t('Uniquement pour un résultat en PDF');
  // Worked out from the batch options and not from a single field, so the rule for which standards
  // need tags stays in `needsTags`. When it holds, removing the tags is blocked.
  const isTagged = needsTags(sequenceBatchOptions(settings, []));
  // The key is limited to settings that are plainly on or off, so the same name can be read for
  // the tick and written with a boolean.
  const box = (key: 'applyMarks' | 'grayscale' | 'removeTags' | 'web', label: string, title?: string) => (
    <Operation
      label={label}
      title={title}
      reason={pdfOnly ?? (key === 'removeTags' && isTagged ? t('La norme choisie demande ces balises') : undefined)}
      checked={settings[key]}
      onChange={on => change({ [key]: on })}
    />
  );
  // Ticking only opens the dialog: the box stays unticked until a value is applied, and leaving
  // the dialog keeps the option off. Unticking stores null at once, and the option's details go
  // with it. Security and signature pass their own reason, each blocked while the other is set. If
  // that reason is undefined the default steps in, which changes nothing, as `pdfOnly` is
  // undefined then too.
  const row = (id: OptionId, reason = pdfOnly) => (
    <Operation
      label={OPTION_LABELS[id]}
      reason={reason}
      checked={!!options[id]}
      onChange={on => (on ? setEditing(id) : setOption(id, null))}
    >
      <Row className="batch-option">
        <span className="hint" title={summaryOf(id, options)}>
          {summaryOf(id, options)}
        </span>
        <Button title={OPTION_LABELS[id]} onClick={() => setEditing(id)}>
          {t('Modifier…')}
        </Button>
      </Row>
    </Operation>
  );

  return (
    <>
      <Section icon="bolt" title={t('Opérations')}>
        <Operation
          label={t('Reconnaître le texte des pages scannées (OCR)')}
          reason={isCopy ? t('Les PDF sont copiés tels quels') : undefined}
          checked={ocr !== null}
          onChange={on => change({ ocr: on ? app.get(ocrLanguage).language : null })}
        >
          <OcrLanguageSelect
            label={t('Langue des documents')}
            value={ocr ?? ''}
            onChange={language => change({ ocr: language })}
          />
          {isConversion(output) && (
            <Checkbox
              label={t('Toutes les pages (texte du PDF ignoré)')}
              title={t(
                'Conversion : chaque page est lue comme une page numérisée ; le texte du PDF est laissé de côté et remplacé par celui reconnu sur l’image. Les fichiers d’origine ne sont pas modifiés.',
              )}
              checked={settings.ocrAll}
              onChange={ocrAll => change({ ocrAll })}
            />
          )}
        </Operation>
        <ScanFields
          value={settings.scanPrep}
          hasOcr={ocr !== null}
          disabled={isCopy}
          onChange={scanPrep => change({ scanPrep })}
        />
        <Operation
          label={t('Rechercher et caviarder (RGPD)')}
          reason={pdfOnly}
          checked={settings.redact.on}
          onChange={on => change({ redact: { ...settings.redact, on } })}
        >
          <RedactionFields settings={settings} onChange={redact => change({ redact })} />
        </Operation>
        {box(
          'applyMarks',
          t('Appliquer les biffures (marques posées par un autre logiciel)'),
          t(
            'Les marques de biffure posées par un autre logiciel sont appliquées comme les vôtres : le contenu qu’elles couvrent est supprimé.',
          ),
        )}
        {row('insertPages')}
        {row('headerFooter')}
        {row('watermark')}
        {row('overlay')}
        {row('stamp')}
        {row('sanitize')}
        <Operation
          label={t('Réduire la taille')}
          reason={pdfOnly}
          checked={!!settings.optimize}
          onChange={on => change({ optimize: on ? 'lossless' : null })}
        >
          <Select
            aria-label={t('Niveau de réduction')}
            value={settings.optimize}
            options={LEVELS}
            onChange={optimize => change({ optimize })}
          />
        </Operation>
        {box('grayscale', t('Niveaux de gris (texte, dessins et images)'))}
        {box(
          'removeTags',
          t('Supprimer les balises (structure)'),
          t('Arbre de structure et marquage retirés (fichier plus léger, mais moins accessible).'),
        )}
        {box(
          'web',
          t('Optimiser pour le Web'),
          t(
            'Coché : sur un site internet, la première page s’affiche sans attendre la fin du téléchargement. Non appliqué à un fichier signé.',
          ),
        )}
        {row(
          'security',
          pdfOnly ??
            (signature ? t('Un PDF signé numériquement ne peut pas être protégé par mot de passe') : undefined),
        )}
        {row(
          'signature',
          pdfOnly ?? (security ? t('Un PDF protégé par mot de passe ne peut pas être signé') : undefined),
        )}
        <BatchOrder
          order={settings.order}
          active={activeCommands(sequenceBatchOptions(settings, []))}
          onChange={order => change({ order })}
        />
      </Section>
      {editing && (
        <OptionDialog
          id={editing}
          options={options}
          onApply={option => setOption(editing, option)}
          onClose={() => setEditing(null)}
        />
      )}
    </>
  );
}

/**
 * May stand below the component that uses it, because the component's body runs only after the
 * whole module has been evaluated. The labels are translated once, at that time.
 */
const LEVELS = OPTIMIZE_LEVELS.map(({ id, label }) => ({ value: id, label: t(label) }));

interface OperationProps {
  label: string;
  title?: string | undefined;
  /** Why it can't be chosen now. */
  reason?: string | undefined;
  /**
   * The stored choice, which the box shows only while there is no reason against it.
   */
  checked: boolean;
  onChange(checked: boolean): void;
  /** How it is done. */
  children?: ReactNode;
}

/**
 * A reason hides the tick and the details but doesn't call `onChange`. With a watermark set and a
 * format that is no PDF, `checked` is true and `reason` a sentence, so the box is shown empty and
 * dim; back at PDF the reason is undefined, and tick and details return. The reason is the tooltip
 * of the whole row, while `title` belongs to the checkbox.
 */
const Operation = ({ label, title, reason, checked, onChange, children }: OperationProps) => (
  <div className="batch-operation" title={reason}>
    <Checkbox label={label} title={title} disabled={!!reason} checked={checked && !reason} onChange={onChange} />
    {checked && !reason && children && <div className="choice-details">{children}</div>}
  </div>
);
