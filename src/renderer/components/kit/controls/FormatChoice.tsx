import { t } from '../../../i18n';
import { RadioGroup } from './fields';

interface FormatChoiceProps<Id extends string> {
  label: string;
  /** Their texts are French. */
  formats: readonly { id: Id; label: string; hint: string }[];
  value: Id;
  onChange(value: Id): void;
}

/** The formats in which something can leave, each with what speaks for it. */
export const FormatChoice = <Id extends string>({ formats, ...rest }: FormatChoiceProps<Id>) => (
  <RadioGroup<Id>
    {...rest}
    options={formats.map(({ id, label, hint }) => ({
      value: id,
      label: (
        <>
          {t(label)} <span className="hint">— {t(hint)}</span>
        </>
      ),
    }))}
  />
);
