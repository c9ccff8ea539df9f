import './RangeChoice.css';
import type { PageRange } from '../../../core/decorations/pageRange';
import { rangeOf } from '../../../core/decorations/rangeChoice';
import type { PageChoice } from '../../../core/pages/pageChoice';
import { t } from '../../i18n';
import { documentState } from '../../state/document/document';
import { useSlice } from '../../window/hooks';
import { FieldGroup } from '../kit/fields';
import { PageFields } from '../kit/PageFields';

interface RangeChoiceProps {
  value: PageChoice;
  /** There is no range while the choice can't be read. */
  onChange(choice: PageChoice, range: PageRange | null): void;
}

/** Which pages of the document carry a header, a watermark or an overlay, also of those that are still to come. */
export function RangeChoice({ value, onChange }: RangeChoiceProps) {
  const pageCount = useSlice(documentState, ({ pages }) => pages.length);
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
