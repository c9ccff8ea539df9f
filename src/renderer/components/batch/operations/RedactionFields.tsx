/*
 * Edits what a batch looks for and covers: words, patterns, masks, the text on the covers and, in
 * a fold, conditions on file properties. Nothing is kept here: each field sends a whole new redact
 * object up through `onChange`, and shows the change once the parent passes it back in `settings`.
 * The whole settings object comes in, not only its redaction part, because `lacksRedaction` is
 * asked about all of it.
 */
import type { SequenceSettings } from '../../../../core/batch/sequence';
import { lacksRedaction } from '../../../../core/batch/sequenceBatchOptions';
import { filledCriteria } from '../../../../core/search/criteria';
import { t } from '../../../i18n';
import { loadRedactionStyle } from '../../../state/redaction/redactionStyle';
import { Fold } from '../../kit/controls/Fold';
import { Row } from '../../kit/controls/fields';
import { PatternBoxes } from '../../kit/controls/PatternBoxes';
import { PropertyCriteriaEditor } from '../../search/files/PropertyCriteriaEditor';

type Redaction = SequenceSettings['redact'];

interface RedactionFieldsProps {
  settings: SequenceSettings;
  onChange(redact: Redaction): void;
}

/** What is looked for in every file, and covered. */
export function RedactionFields({ settings, onChange }: RedactionFieldsProps) {
  const { redact } = settings;
  // `advanced` lives in the settings and not in local state, since it says more than whether the
  // fold is open. The criteria are left in place when it changes, and the fold's `set` text tells
  // that they are kept but not applied.
  const { patterns, criteria, advanced } = redact;
  // Trimmed so that a style text made of blanks counts as none. It only shapes the placeholder,
  // which names it as what an empty field stands for, and is never written into the settings.
  const lastText = loadRedactionStyle().text.trim();
  // Spreads the redact object of this render under the changed key, so the other fields survive an
  // edit to one of them.
  const change = (changed: Partial<Redaction>) => onChange({ ...redact, ...changed });
  // The three keys hold plain strings, which is why one input can serve them all. The placeholder
  // is repeated as title, so the hint can still be read once something is typed.
  const text = (key: 'terms' | 'masks' | 'text', label: string, placeholder: string) => (
    <input
      type="text"
      aria-label={label}
      title={placeholder}
      placeholder={placeholder}
      spellCheck={false}
      value={redact[key]}
      onChange={({ target }) => change({ [key]: target.value })}
    />
  );
  return (
    <>
      {text('terms', t('Mots ou expressions'), t('Mots ou expressions, séparés par ; (ex. Dupont ; 12 rue des Lilas)'))}
      <Row>
        <PatternBoxes chosen={patterns} onChange={patterns => change({ patterns })} />
      </Row>
      {text(
        'masks',
        t('Masques'),
        t('Masques (A lettre, 9 chiffre, O lettre ou chiffre, X tout caractère), séparés par ;'),
      )}
      {text(
        'text',
        t('Texte écrit sur les caches'),
        lastText
          ? t('Texte écrit sur les caches (vide : « {lastText} »)', { lastText })
          : t('Texte écrit sur les caches (facultatif, ex. art. L311-6 du CRPA)'),
      )}
      {lacksRedaction(settings) && (
        <p className="hint" role="status">
          {t('Indiquez au moins un mot, un modèle ou un masque.')}
        </p>
      )}
      <Fold
        title={t('Avancé')}
        set={filledCriteria(criteria).length ? [t('critères gardés, non appliqués')] : []}
        open={advanced}
        onOpen={advanced => change({ advanced })}
      >
        {/* biome-ignore lint/a11y/useSemanticElements: a frame is not wanted */}
        <div role="group" aria-label={t('Seulement les fichiers dont les propriétés…')} className="batch-criteria">
          <span>{t('Seulement les fichiers dont les propriétés…')}</span>
          <PropertyCriteriaEditor criteria={criteria} onChange={criteria => change({ criteria })} />
          <p className="hint">{t('Les autres fichiers reçoivent les autres opérations, sans caviardage.')}</p>
        </div>
      </Fold>
    </>
  );
}
