/*
 * Lets the user choose the checks by category, and whether these options are shown at the start.
 * It holds no state: each click builds a whole new options object and hands it to `onChange`. The
 * options store what is skipped, not what is asked, so a box is ticked when its id is absent from
 * `skip`.
 */
import { CHECKS } from '../../../../core/checker/checks';
import { groupBy } from '../../../../shared/groupBy';
import { t } from '../../../i18n';
import { Button } from '../../kit/controls/Button';
import { Checkbox, Row } from '../../kit/controls/fields';
import { Section } from '../../kit/dialogs/Section';
import { categoryIcon } from './categoryIcon';
import type { CheckerOptions } from './checkerOptions';

interface CheckerOptionsViewProps {
  options: CheckerOptions;
  onChange(options: CheckerOptions): void;
}

export function CheckerOptionsView({ options, onChange }: CheckerOptionsViewProps) {
  const { skip, showAtStart } = options;
  // Serves a single box as well as the two buttons of a category.
  const ask = (ids: readonly string[], isAsked: boolean) => {
    // Taking the ids out first keeps them from standing twice: with `fonts` and `title` skipped,
    // unticking `fonts` and `tagged` gives `title`, `fonts`, `tagged`; ticking `fonts` leaves
    // `title`.
    const others = skip.filter(id => !ids.includes(id));
    onChange({ ...options, skip: isAsked ? others : [...others, ...ids] });
  };

  return (
    <>
      <p className="hint">
        {t(
          'Contrôles à faire : un contrôle décoché est rendu « Information » (non demandé). La déclaration PDF/UA tient compte de tous les contrôles.',
        )}
      </p>
      {Array.from(
        groupBy(CHECKS, ({ category }) => category),
        ([category, checks]) => {
          const ids = checks.map(({ id }) => id);
          return (
            <Section key={category} icon={categoryIcon(category)} title={t(category)}>
              <Row>
                <Button onClick={() => ask(ids, true)}>{t('Tout cocher')}</Button>
                <Button onClick={() => ask(ids, false)}>{t('Tout décocher')}</Button>
              </Row>
              <div className="checker-choices">
                {checks.map(({ id, label }) => (
                  <Checkbox
                    key={id}
                    label={t(label)}
                    checked={!skip.includes(id)}
                    onChange={isAsked => ask([id], isAsked)}
                  />
                ))}
              </div>
            </Section>
          );
        },
      )}
      <Checkbox
        label={t('Afficher ces options au démarrage du vérificateur')}
        checked={showAtStart}
        onChange={showAtStart => onChange({ ...options, showAtStart })}
      />
    </>
  );
}
