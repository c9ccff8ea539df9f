/*
 * Lets the user choose how results are written: format, options of that format, destination, names
 * and overwriting. No field keeps a state of its own here: values come from the batch settings and
 * go back as partial changes through `change`. The chosen output decides which groups are
 * rendered. Choosing a format sends only `output`, so the settings of a group that goes out of
 * sight are not cleared here.
 */
import { BATCH_OUTPUTS, type BatchOutput, isConversion, isPdfOutput, outputName } from '../../../core/document/outputs';
import { type PdfALevel, PRINT_STANDARDS, STANDARD_INFO } from '../../../core/metadata/standard';
import { t, ts } from '../../i18n';
import { batchFiles, batchRun } from '../../state/batch/batch';
import { saveOutput } from '../../state/batch/batchSettings';
import { useProfiles } from '../../state/creationProfiles/profiles';
import { useAppWindow, useSlice } from '../../window/hooks';
import { ColorProfileSelect } from '../kit/controls/ColorProfileSelect';
import { Checkbox, Row, Select } from '../kit/controls/fields';
import { DestinationFields } from './DestinationFields';
import { type SettingsProps, useSettings } from './useSettings';

/**
 * Built once when the module loads, so the labels are translated at that moment and not at each
 * render. Object.entries gives its keys as plain strings, hence the cast back to BatchOutput.
 */
const OUTPUTS = Object.entries(BATCH_OUTPUTS).map(([value, { label }]) => ({
  value: value as BatchOutput,
  label: t(label),
}));

/**
 * `null` is the choice of no PDF/A. `satisfies` lets the compiler refuse a string that is no
 * PdfALevel and keeps the literal types, but it does not notice a level missing from the list.
 * '2b' is shown as PDF/A-2b.
 */
const LEVELS = [
  { value: null, label: t('non') },
  ...(['1b', '2b', '2u', '2a', '3b', '4'] satisfies PdfALevel[]).map(value => ({ value, label: `PDF/A-${value}` })),
];

/**
 * The labels come from STANDARD_INFO, so a standard added to PRINT_STANDARDS shows up here without
 * another entry.
 */
const STANDARDS = [
  { value: null, label: t('aucune') },
  ...PRINT_STANDARDS.map(value => ({ value, label: STANDARD_INFO[value].label })),
];

/**
 * Takes its settings from the hook and not from props, so it can also be rendered outside
 * SavingSection.
 */
export function FormatField() {
  const { settings, change } = useSettings();
  // The choice goes to `saveOutput` as well as into the settings. The second call is what moves
  // the select, whose value is `settings.output`.
  function choose(output: BatchOutput) {
    saveOutput(output);
    change({ output });
  }
  return (
    <Select label={ts('Format', 'Format (du fichier)')} value={settings.output} options={OUTPUTS} onChange={choose} />
  );
}

/** How each result is written. */
export function SavingSection() {
  const { settings, change } = useSettings();
  // With `mail` on, the box for overwriting is not rendered, but its value stays in the settings
  // and shows again once `mail` is off.
  const { output, overwrite, mail } = settings;
  return (
    <>
      <FormatField />
      {isConversion(output) && <ConversionFields {...{ settings, change }} />}
      {output === 'pdfcopy' && (
        <p className="hint">
          {t('Les PDF sont copiés tels quels ; les images et documents Office sont seulement convertis en PDF.')}
        </p>
      )}
      {isPdfOutput(output) && <PdfFields {...{ settings, change }} />}
      <DestinationFields />
      <NameFields {...{ settings, change }} />
      {!mail && (
        <Checkbox
          label={t('Remplacer les fichiers existants du même nom (sinon le nouveau est numéroté « (2) »)')}
          title={t('Les fichiers de la liste ne sont jamais remplacés.')}
          checked={overwrite}
          onChange={overwrite => change({ overwrite })}
        />
      )}
    </>
  );
}

/**
 * The file name in the label follows the format: an extension of docx gives « Lot combiné.docx ».
 * `combineOther` is a setting apart from the `combine` of PDF results, so ticking one leaves the
 * other as it was when the format changes.
 */
function ConversionFields({ settings: { output, combineOther }, change }: SettingsProps) {
  return (
    <>
      <p className="hint">
        {t(
          'Pour ce format, seule la reconnaissance du texte s’applique avant la conversion (réglages : Fichier › Options › Conversion et OCR › Enregistrer sous un autre format).',
        )}
      </p>
      <Checkbox
        label={t('Réunir tous les fichiers dans un seul document (« Lot combiné.{ext} »)', {
          ext: BATCH_OUTPUTS[output].extension,
        })}
        title={t(
          'Les pages de tous les fichiers, à la suite dans l’ordre de la liste, converties en un seul document.',
        )}
        checked={combineOther}
        onChange={combineOther => change({ combineOther })}
      />
    </>
  );
}

/**
 * PDF/A and the exchange standard exclude each other, and both halves must go in one change. With
 * `pdfa` at '2b', choosing a standard sends { standard, pdfa: null }; going back to « aucune »
 * sends { standard: null } alone, since there is nothing else to clear. For 'mrc' these fields,
 * PDF/UA and combining are left out, and the two profiles remain.
 */
function PdfFields({ settings, change }: SettingsProps) {
  const { output, pdfa, standard, pdfua, profileId, combine } = settings;
  // A `profileId` that matches no profile in the list is shown as « aucun », because the select
  // would otherwise hold a value without an option. The stored id changes only when the user
  // chooses.
  const profiles = useProfiles();
  // PDF/UA can be ticked for 'pdf' alone. For another output the box is dim and shown unticked
  // while `pdfua` keeps its value, so returning to 'pdf' shows the earlier choice.
  const isUsable = output === 'pdf';
  return (
    <>
      {output === 'mrc' && (
        <p className="hint">
          {t(
            'PDF MRC : les pages numérisées sont refaites en couches compressées (texte net, fond allégé), les pages nées numériques gardées ; PDF/A, normes d’échange et PDF/UA ne s’appliquent pas.',
          )}
        </p>
      )}
      <Select
        label={t('Profil de création')}
        title={t(
          'Propriétés, vue à l’ouverture, filigrane, en-tête et pied de page… du profil, appliqués après les opérations ; sa protection seulement si le lot n’en a pas.',
        )}
        value={profiles.some(({ id }) => id === profileId) ? profileId : ''}
        options={[{ value: '', label: t('aucun') }, ...profiles.map(({ id, name }) => ({ value: id, label: name }))]}
        onChange={profileId => change({ profileId })}
      />
      {output !== 'mrc' && (
        <>
          <Row>
            <Select
              label="PDF/A"
              value={pdfa}
              options={LEVELS}
              onChange={pdfa => change(pdfa ? { pdfa, standard: null } : { pdfa })}
            />
            <Select
              label={t('Norme')}
              title={t(
                'Norme d’échange : impression (PDF/X), documents techniques (PDF/E), dépôt de brevet (USPTO). Une seule norme : PDF/A ou norme d’échange.',
              )}
              value={standard}
              options={STANDARDS}
              onChange={standard => change(standard ? { standard, pdfa: null } : { standard })}
            />
            <Checkbox
              label={t('PDF/UA (accessible)')}
              title={
                isUsable
                  ? t(
                      'Document balisé (structure), titre affiché et langue ; déclaré PDF/UA-1 seulement s’il passe les contrôles d’accessibilité (sinon la raison est indiquée).',
                    )
                  : t('Pas pour des pages en image : il n’y a plus de texte à lire.')
              }
              disabled={!isUsable}
              checked={isUsable && pdfua}
              onChange={pdfua => change({ pdfua })}
            />
          </Row>
          <Checkbox
            label={t('Réunir tous les résultats dans un seul PDF (« Lot combiné.pdf »)')}
            checked={combine}
            onChange={combine => change({ combine })}
          />
        </>
      )}
      <ColorProfileField {...{ settings, change }} />
    </>
  );
}

/**
 * A PDF/A level or a standard fixes the colour profile, except for 'mrc'. That output hides both
 * fields but leaves their values: with `pdfa` still at '2b', a switch to 'mrc' gives false for
 * `isFixed`, and the profile is not held by a choice the user no longer sees. Trouble reported by
 * the select becomes the message of the run.
 */
function ColorProfileField({ settings: { output, pdfa, standard, colorProfile }, change }: SettingsProps) {
  const app = useAppWindow();
  return (
    <ColorProfileSelect
      label={t('Profil de couleur')}
      value={colorProfile}
      isFixed={output !== 'mrc' && !!(pdfa || standard)}
      onChange={colorProfile => change({ colorProfile })}
      onTrouble={message => app.set(batchRun, { message })}
    />
  );
}

function NameFields({ settings: { output, prefix, suffix }, change }: SettingsProps) {
  // The first file of the list serves as the example, named with the current format, prefix and
  // suffix, so the hint changes with each keystroke. An empty list gives undefined here, and no
  // hint.
  const first = useSlice(batchFiles, ({ files }) => files[0]);
  return (
    <Row className="batch-names">
      <label>
        {t('Préfixe')}
        <input
          placeholder={t('ex. 2026-')}
          value={prefix}
          onChange={({ target }) => change({ prefix: target.value })}
        />
      </label>
      <label>
        {t('Suffixe')}
        <input
          placeholder={t('ex.  - signé')}
          value={suffix}
          onChange={({ target }) => change({ suffix: target.value })}
        />
      </label>
      {first && (
        <span className="hint">{t('ex. « {name} »', { name: outputName(first.name, output, prefix, suffix) })}</span>
      )}
    </Row>
  );
}
