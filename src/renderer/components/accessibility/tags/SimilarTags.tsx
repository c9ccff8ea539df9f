import type { Likeness } from '../../../../core/accessibility/tags/similarTags';
import { t } from '../../../i18n';
import { Button } from '../../kit/controls/Button';
import { pressable } from '../../kit/controls/buttonBar';
import { Fold } from '../../kit/controls/Fold';
import { Checkbox, optionsOf, Row, Select } from '../../kit/controls/fields';
import type { Tags } from './useTags';

const LIKENESSES = optionsOf<Likeness>({ strict: t('strict'), intermediate: t('intermédiaire'), broad: t('large') });

/** Finds the tags that look like the chosen one, and goes from one to the next. */
export function SimilarTags({ tags, onNext }: { tags: Tags; onNext(): void }) {
  const { selected, isBusy, similar, like, setLike } = tags;
  const count = similar?.paths.length ?? 0;
  return (
    <Fold title={t('Balises semblables')}>
      <div className="tags-choices">
        <Select
          label={t('Ressemblance')}
          value={like.likeness}
          options={LIKENESSES}
          onChange={likeness => setLike({ ...like, likeness })}
        />
        <Row>
          <Checkbox
            label={t('police')}
            title={t('Même police que la balise choisie')}
            checked={like.font}
            onChange={font => setLike({ ...like, font })}
          />
          <Checkbox
            label={t('attributs du texte')}
            title={t('Même corps, même gras, même italique que la balise choisie')}
            checked={like.attributes}
            onChange={attributes => setLike({ ...like, attributes })}
          />
        </Row>
        <Row>
          <Button {...pressable(!!selected && !isBusy, tags.findSimilar)}>{t('Semblables')}</Button>
          {similar && count > 1 && (
            <Button
              onClick={() => {
                onNext();
                tags.nextSimilar();
              }}
            >
              {t('Suivante ({at}/{n})', { at: similar.at + 1, n: count })}
            </Button>
          )}
        </Row>
      </div>
    </Fold>
  );
}
