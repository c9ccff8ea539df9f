/*
 * Shows how far links are followed from a web page, and reports a change as an object with just
 * the changed key, which the caller has to merge into its options. Absent options get their
 * defaults here for display, without being reported. The fields for the site and the number of
 * pages appear once `levels` is above 0.
 */
import type { WebPdfOptions } from '../../../../core/creation/webPages';
import { clamp } from '../../../../shared/clamp';
import { t } from '../../../i18n';
import { Checkbox, Row, Select } from '../../kit/controls/fields';
import { NumberField } from '../../kit/controls/NumberField';

const LEVELS = [
  { value: 0, label: t('Cette page seulement') },
  { value: 1, label: t('Et les pages liées (1 niveau)') },
  { value: 2, label: t('Jusqu’à 2 niveaux de liens') },
  { value: 3, label: t('Jusqu’à 3 niveaux (site entier)') },
];
/**
 * Also taken for a typed 0. Other numbers are clamped, so that 1 becomes 2.
 */
const USUAL_PAGES = 30;

/**
 * `SheetFields` takes the same props, so one handler can serve both.
 */
export interface OptionFieldsProps {
  options: WebPdfOptions;
  onChange(changed: WebPdfOptions): void;
}

/** Which pages are taken along. */
export function LinkFields({ options, onChange }: OptionFieldsProps) {
  const { levels = 0, sameSite = true, maxPages = USUAL_PAGES } = options;
  return (
    <>
      <Row
        title={t('Suivre aussi les liens de la page : les pages liées sont converties et réunies, un signet par page.')}
      >
        <Select label={t('Pages')} value={levels} options={LEVELS} onChange={levels => onChange({ levels })} />
      </Row>
      {levels > 0 && (
        <Row>
          <Checkbox label={t('Même site seulement')} checked={sameSite} onChange={sameSite => onChange({ sameSite })} />
          <label>
            {t('Au plus')}
            <NumberField
              style={{ width: 72 }}
              value={maxPages}
              min={0}
              max={200}
              aria-valuemin={2}
              onChange={typed => onChange({ maxPages: typed ? clamp(typed, 2, 200) : USUAL_PAGES })}
            />
            {t('pages')}
          </label>
        </Row>
      )}
    </>
  );
}
