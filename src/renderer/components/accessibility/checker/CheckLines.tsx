/*
 * Groups the results by category and draws a section with icon and heading for each, handing the
 * busy state and the fix handler on to its lines. Result ids serve as keys, so they have to be
 * unique within a category.
 */
import type { CheckResult, FixKey } from '../../../../core/checker/checkResult';
import { groupBy } from '../../../../shared/groupBy';
import { t } from '../../../i18n';
import { Heading } from '../../kit/dialogs/Section';
import { CheckLine } from './CheckLine';
import { categoryIcon } from './categoryIcon';

interface CheckLinesProps {
  results: readonly CheckResult[];
  isBusy: boolean;
  onFix(fix: FixKey): void;
}

/** By category, in the order in which they come. */
export const CheckLines = ({ results, ...rest }: CheckLinesProps) =>
  Array.from(
    groupBy(results, ({ category }) => category),
    ([category, lines]) => (
      <section key={category} className="check-lines">
        <Heading icon={categoryIcon(category)}>{t(category)}</Heading>
        <ul>
          {lines.map(result => (
            <CheckLine key={result.id} result={result} {...rest} />
          ))}
        </ul>
      </section>
    ),
  );
