import { REDACT_PATTERNS, type RedactPatternId } from '../../../core/search/redactPatterns';
import { splitTerms } from '../../../core/search/splitTerms';
import { t } from '../../i18n';
import { Button } from '../kit/controls/Button';
import { Fold } from '../kit/controls/Fold';
import { PatternBoxes } from '../kit/controls/PatternBoxes';

export interface PatternChoice {
  ids: ReadonlySet<RedactPatternId>;
  /** As they are typed. */
  masks: string;
}

/** Dates and places stand everywhere: who wants them gone says so. */
const RARELY_MEANT: readonly RedactPatternId[] = ['date', 'postal'];
export const USUAL_PATTERNS: PatternChoice = {
  ids: new Set(REDACT_PATTERNS.flatMap(({ id }) => (RARELY_MEANT.includes(id) ? [] : id))),
  masks: '',
};

interface PatternsBoxProps {
  forRedaction: boolean;
  busy: boolean;
  open: boolean;
  onOpen(open: boolean): void;
  choice: PatternChoice;
  onChange(choice: PatternChoice): void;
  onSearch(patterns: { ids: RedactPatternId[]; masks: string[] }): void;
}

/** Personal data and texts of a form, which are looked for in the whole document at once. */
export function PatternsBox({ forRedaction, busy, open, onOpen, choice, onChange, onSearch }: PatternsBoxProps) {
  const ids = REDACT_PATTERNS.flatMap(({ id }) => (choice.ids.has(id) ? id : []));
  const masks = splitTerms(choice.masks);

  const title = forRedaction
    ? t('Modèles (RGPD) : tout le document en une fois')
    : t('Modèles : tout le document en une fois');
  return (
    <Fold
      className="search-patterns"
      title={open ? title : t('Modèles')}
      set={[...REDACT_PATTERNS.flatMap(({ id, label }) => (choice.ids.has(id) ? t(label) : [])), ...masks]}
      open={open}
      onOpen={onOpen}
    >
      <div className="search-choices">
        <PatternBoxes chosen={ids} onChange={chosen => onChange({ ...choice, ids: new Set(chosen) })} />
      </div>
      <label className="labelled">
        {t('Masques')}
        <input
          value={choice.masks}
          placeholder={t('ex. AA-999-AA ; 99 AAA 99')}
          title={t(
            'A : lettre, 9 : chiffre, O : lettre ou chiffre, X : tout caractère ; plusieurs masques séparés par « ; »',
          )}
          spellCheck={false}
          onChange={event => onChange({ ...choice, masks: event.target.value })}
        />
      </label>
      <Button disabled={busy || !(ids.length || masks.length)} onClick={() => onSearch({ ids, masks })}>
        {t('Rechercher ces modèles')}
      </Button>
      {forRedaction && (
        <p className="hint">
          {t(
            'Les pièces jointes et les propriétés du document ne sont pas examinées. Un signet ne perd que les mots que sa page perd.',
          )}
        </p>
      )}
    </Fold>
  );
}
