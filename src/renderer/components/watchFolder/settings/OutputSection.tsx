/*
 * Lets the user choose where results go and how they are made, either by a saved sequence or by a
 * format with its own options. Nothing is kept here: values come from the settings, and each
 * control sends its change back to the dialog. A chosen sequence locks the format and hides its
 * options. The creation profile then shows only if the stored one has been deleted.
 */
import { PDFA_LEVELS, PRINT_STANDARDS, STANDARD_INFO } from '../../../../core/metadata/standard';
import { DEFAULT_LANGUAGE } from '../../../../core/ocr/languages/ocrLanguages';
import { WATCH_OUTPUTS, type WatchOutput, watchPdfOutput } from '../../../../core/watchFolder/watchOutputs';
import { t, ts } from '../../../i18n';
import { Checkbox, Field, Row, Select } from '../../kit/controls/fields';
import { Section } from '../../kit/dialogs/Section';
import { OcrLanguageSelect } from '../../kit/ocrLanguages/OcrLanguageSelect';
import { FolderField } from './FolderField';
import { PdfOptions, ProfileChoice } from './PdfOptions';
import { isChoiceGone, type Named, namedOptions, type WatchFieldsProps } from './watchFields';

interface OutputSectionProps extends WatchFieldsProps {
  /**
   * Undefined until the lists are read. A chosen id then raises no error, whereas an empty list,
   * read and without that id, does.
   */
  profiles: readonly Named[] | undefined;
  sequences: readonly Named[] | undefined;
  /** The stored one is gone. It counts for a sequence without its own too. */
  lacksProfile: boolean;
  /**
   * Takes no title, unlike the one of the source section: the dialog has already filled it in.
   */
  pickFolder(): Promise<string | null>;
  tryFolder(folder: string): Promise<void>;
  /** Why a colour profile can't serve; empty when one does. */
  onTrouble(sentence: string): void;
}

/**
 * Labels are translated once, when this module loads, and not at each render.
 */
const OUTPUTS = Object.entries(WATCH_OUTPUTS).map(([value, { label }]) => ({
  value: value as WatchOutput,
  label: t(label),
}));

const LEVELS = PDFA_LEVELS.map(value => ({ value, label: `PDF/A-${value}` }));

/**
 * Other print standards are left out, as the variant is asked for the format 'pdfx' alone.
 */
const VARIANTS = PRINT_STANDARDS.filter(id => id.startsWith('X-')).map(value => ({
  value,
  label: STANDARD_INFO[value].label,
}));

/** What is made of the files, and where it goes. */
export function OutputSection(props: OutputSectionProps) {
  // lacksProfile is judged by the saved settings, not by those being edited. So the profile list
  // under a sequence stays in view once another profile is picked, and the choice can still be
  // changed.
  const { settings, change, profiles, sequences, lacksProfile, pickFolder, tryFolder } = props;
  // No stored format means 'pdf'. The default serves the list here; FormatOptions reads the
  // settings again without it.
  const { output, sequenceId, format = 'pdf' } = settings;
  return (
    <Section icon="convert" title={t('Sortie')}>
      <FolderField
        label={t('Dossier des PDF :')}
        folder={output}
        pick={pickFolder}
        tryFolder={tryFolder}
        onChange={output => change({ output })}
      />
      <Field
        label={t('Séquence du traitement par lots')}
        error={
          isChoiceGone(sequenceId, sequences)
            ? t(
                'La séquence choisie a été supprimée : aucun fichier n’est converti tant que vous n’en choisissez pas une autre, ou « aucune ».',
              )
            : null
        }
        hint={
          sequenceId &&
          t(
            'La séquence fixe le format et les opérations ; un mot de passe ou une signature qu’elle demande ne s’applique pas (jamais enregistrés).',
          )
        }
      >
        <Select
          value={sequenceId}
          options={namedOptions(t('aucune : format et réglages ci-dessous'), sequences)}
          onChange={sequenceId => change({ sequenceId })}
        />
      </Field>
      <Field label={t('Fichier produit')}>
        <Select disabled={!!sequenceId} value={format} options={OUTPUTS} onChange={format => change({ format })} />
      </Field>
      {!sequenceId && <FormatOptions {...props} />}
      {sequenceId && lacksProfile && <ProfileChoice {...{ settings, change, profiles }} />}
    </Section>
  );
}

function FormatOptions({ settings, change, profiles, onTrouble }: OutputSectionProps) {
  // These defaults are for show and change no setting: without a level the list stands at '2b',
  // and a standard that doesn't begin with 'X-' appears as 'X-4'. The `ocr` setting is the
  // language itself: ticking the box gives DEFAULT_LANGUAGE, unticking it gives false, and the
  // language list needs a value to appear.
  const { format, pdfaLevel = '2b', standard, ocr } = settings;
  const isPdf = watchPdfOutput(format);
  return (
    <>
      {format === 'pdfa' && (
        <Field label={ts('Niveau', 'Niveau (PDF/A)')}>
          <Select value={pdfaLevel} options={LEVELS} onChange={pdfaLevel => change({ pdfaLevel })} />
        </Field>
      )}
      {format === 'pdfx' && (
        <Field label={t('Variante')}>
          <Select
            value={standard?.startsWith('X-') ? standard : 'X-4'}
            options={VARIANTS}
            onChange={standard => change({ standard })}
          />
        </Field>
      )}
      {(isPdf || format === 'txt') && (
        <Row>
          <Checkbox
            label={t('PDF avec recherches : reconnaître le texte des pages numérisées (OCR)')}
            checked={!!ocr}
            onChange={checked => change({ ocr: checked && DEFAULT_LANGUAGE })}
          />
          {ocr && <OcrLanguageSelect label={t('Langue')} value={ocr} onChange={ocr => change({ ocr })} />}
        </Row>
      )}
      {isPdf && <PdfOptions {...{ settings, change, profiles, onTrouble }} />}
    </>
  );
}
