import { useState } from 'react';
import type { TagSearch } from '../../../../core/accessibility/tags/tagTree';
import { t } from '../../../i18n';
import { Button } from '../../kit/controls/Button';
import { pressable } from '../../kit/controls/buttonBar';
import { Fold } from '../../kit/controls/Fold';
import { Row, Select } from '../../kit/controls/fields';
import { SEARCHES } from './tagWords';
import type { Tags } from './useTags';

const PLACES = [
  { value: false, label: t('sur la page') },
  { value: true, label: t('dans tout le document') },
];

/** Finds what the tags leave out. */
export function TagSearchBox({ tags }: { tags: Tags }) {
  const { found, isBusy, search, forgetFound } = tags;
  const [what, setWhat] = useState<TagSearch>('untagged');
  const [inDocument, setInDocument] = useState(false);
  const others = found ? found.count - found.found.length : 0;
  return (
    <Fold title={t('Contenu sans balise')}>
      <div className="tags-choices">
        <Select
          aria-label={t('Rechercher')}
          value={what}
          options={SEARCHES}
          onChange={what => {
            setWhat(what);
            forgetFound();
          }}
        />
        <Row>
          <Select
            aria-label={t('Où chercher')}
            value={inDocument}
            options={PLACES}
            onChange={inDocument => {
              setInDocument(inDocument);
              forgetFound();
            }}
          />
          <Button {...pressable(!isBusy, () => search(what, inDocument))}>{t('Rechercher')}</Button>
        </Row>
        {found && found.count > 0 && (
          <ul className="tags-found">
            {found.found.map(({ page, text }, index) => (
              // biome-ignore lint/suspicious/noArrayIndexKey: they don't change
              <li key={index}>
                <span className="hint">{t('p. {n}', { n: page + 1 })}</span> {text}
              </li>
            ))}
            {others > 0 && <li className="hint">{t('… et {n} autre(s).', { n: others })}</li>}
          </ul>
        )}
      </div>
    </Fold>
  );
}
