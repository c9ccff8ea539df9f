import './RangeChoice.css';
import type { PageRange } from '../../../core/decorations/pageRange';
import { rangeOf } from '../../../core/decorations/rangeChoice';
import type { PageChoice } from '../../../core/pages/pageChoice';
import { t } from '../../i18n';
import { FieldGroup } from '../kit/controls/fields';
import { PageFields } from '../kit/controls/PageFields';

interface RangeChoiceProps {
  /** Of the document; absent for settings that go with any. */
  pageCount: number | undefined;
  value: PageChoice;
  /** There is no range while the choice can't be read. */
  onChange(choice: PageChoice, range: PageRange | null): void;
}

/** Which pages carry a header, a watermark or an overlay, also of those that are still to come. */
export function RangeChoice({ pageCount = 0, value, onChange }: RangeChoiceProps) {
  return (
    <div className="range-choice">
      <FieldGroup label={t('Pages')}>
        <PageFields
          label={t('Pages')}
          offer={{ pageCount, current: 0, selected: [], grows: true }}
          value={value}
          onChange={change => {
            const choice = { ...value, ...change };
            onChange(choice, rangeOf(choice));
          }}
          choices={{ all: true, range: true }}
          parity
        />
      </FieldGroup>
    </div>
  );
}
