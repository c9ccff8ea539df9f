/*
 * Shows the lasting settings of text recognition. The choice proposed by the dialog, the question
 * about scans and the badges on thumbnails are three separate settings, each bound by a hook to
 * its own functions for loading and saving. There is no button to confirm here: every control
 * calls the setter of its hook directly.
 */
import type { OcrChoice } from '../../../../core/ocr/ocrChoice';
import { t } from '../../../i18n';
import { loadOcrChoice, loadOcrLanguage, saveOcrChoice } from '../../../state/ocr/ocr';
import { loadScanPrompt, setScanPrompt } from '../../../state/ocr/scanPrompt';
import { loadThumbBadges, saveThumbBadges } from '../../../state/pages/thumbnails';
import { Checkbox } from '../../kit/controls/fields';
import { hinted, useStored, useStoredFields } from '../../kit/controls/optionControls';
import { Section } from '../../kit/dialogs/Section';
import { OcrLanguageSelect } from '../../kit/ocrLanguages/OcrLanguageSelect';
import { DetectionFields } from '../dialog/DetectionFields';
import { AddedLanguages } from './AddedLanguages';
import { PersonalWords } from './PersonalWords';

/**
 * The fields that a plain checkbox may set. The union keeps `flag` from being called for the
 * language or the detection, whose values aren't booleans.
 */
type Flag = 'autoOrient' | 'deskew' | 'straighten' | 'clean' | 'reject' | 'verify' | 'dictionary';

export function OcrOptions() {
  // The stored language has to be passed in, because `loadOcrChoice` returns the language it is
  // given and not one from an earlier choice.
  const [choice, change] = useStoredFields<OcrChoice>(() => loadOcrChoice(loadOcrLanguage()), saveOcrChoice);
  // Not a field of the choice, since it concerns the opening of a document and not the recognition
  // itself.
  const [asks, setAsks] = useStored(loadScanPrompt, setScanPrompt);
  const [badges, setBadges] = useStored(loadThumbBadges, saveThumbBadges);
  // Makes the checkbox of one flag and reports that field alone, for instance `{ clean: true }`.
  // 'straighten' can't be changed while `deskew` is off, but keeps its value meanwhile.
  const flag = (field: Flag, label: string, hint?: string) => (
    <Checkbox
      label={hint ? hinted(label, hint) : label}
      checked={!!choice[field]}
      disabled={field === 'straighten' && !choice.deskew}
      onChange={on => change({ [field]: on })}
    />
  );

  // The language, the flags and the detection all change the same `choice`. `AddedLanguages` and
  // `PersonalWords` take no props and look after their own data.
  return (
    <Section icon="text" title={t('Reconnaissance du texte (OCR)')}>
      <div className="labelled">
        {t('Langue des documents')}
        <OcrLanguageSelect
          label={t('Langue des documents')}
          value={choice.language}
          onChange={language => change({ language })}
        />
      </div>
      <AddedLanguages />
      <Checkbox
        label={hinted(
          t('Proposer la reconnaissance du texte à l’ouverture d’un document numérisé'),
          t('— sinon, les pages images ne sont pas recherchées à l’ouverture'),
        )}
        checked={asks}
        onChange={setAsks}
      />
      <Checkbox
        label={t('Signaler sur les vignettes les pages numérisées et celles dont le texte a été reconnu')}
        checked={badges}
        onChange={setBadges}
      />
      <p className="hint">{t('Réglages proposés par la boîte Reconnaître le texte :')}</p>
      {flag('autoOrient', t('Orientation automatique'))}
      {flag('deskew', t('Redresser les pages de travers pour la lecture'))}
      {flag(
        'straighten',
        t('… et redresser l’image dans le PDF'),
        t('— sinon, l’image d’origine est conservée telle quelle'),
      )}
      {flag('clean', t('Nettoyer l’image des pages numérisées (bords noirs, petites taches)'))}
      {flag('reject', t('Marquer les mots illisibles par « ~ »'))}
      <DetectionFields
        legend={t('Instructions de détection')}
        value={choice.detection}
        onChange={detection => change({ detection })}
      />
      {flag('verify', t('Vérifier ensuite les mots douteux'))}
      {flag('dictionary', t('Soumettre aussi les mots absents du dictionnaire français'))}
      <PersonalWords />
    </Section>
  );
}
