import { useState } from 'react';
import type { MarkKind } from '../../../core/comments/textMarks';
import type { MatchPart } from '../../../core/search/partOfMatch';
import { t } from '../../i18n';
import { blocked } from '../../state/frame/status';
import { searchState } from '../../state/search/search';
import { useAppWindow, useSlice } from '../../window/hooks';
import { Button, IconButton } from '../kit/controls/Button';
import { pressable } from '../kit/controls/buttonBar';
import { Checkbox, optionsOf, Row, Select } from '../kit/controls/fields';
import { NumberField } from '../kit/controls/NumberField';

const marking = () => import('../../state/search/searchMarks');

const PARTS = optionsOf({
  all: t('toute l’occurrence'),
  first: t('ses premiers caractères'),
  last: t('ses derniers caractères'),
  range: t('du caractère… au caractère…'),
} satisfies Record<MatchPart['which'], string>);

const KINDS: readonly [kind: MarkKind, label: string][] = [
  ['highlight', t('Surligner')],
  ['underline', t('Souligner')],
  ['strikeout', t('Barrer')],
];

/** What is done with the ticked results. */
export function MarkBox({ forRedaction }: { forRedaction: boolean }) {
  const app = useAppWindow();
  const isBusy = useSlice(blocked);
  const results = useSlice(searchState, state => state.results);
  const unticked = useSlice(searchState, state => state.unticked);
  const markable = results.filter(({ bookmark }) => !bookmark);
  const ticked = markable.filter(result => !unticked.has(result));
  if (!markable.length) return null;

  const areAll = ticked.length === markable.length;
  return (
    <div className="search-marks">
      <div className="search-line">
        <Checkbox
          label={`${t('Occurrences cochées :')} ${ticked.length}`}
          title={areAll ? t('Tout décocher') : t('Tout cocher')}
          checked={areAll || (ticked.length > 0 && 'mixed')}
          onChange={() => app.set(searchState, { unticked: new Set(areAll ? results : []) })}
        />
        {!forRedaction &&
          KINDS.map(([kind, label]) => (
            <IconButton
              key={kind}
              icon={kind}
              label={label}
              {...pressable(!isBusy && ticked.length > 0, async () =>
                (await marking()).annotateResults(app, ticked, kind),
              )}
            />
          ))}
      </div>
      {forRedaction && (
        <Redacting count={ticked.length} onRedact={async part => (await marking()).redactResults(app, ticked, part)} />
      )}
    </div>
  );
}

function Redacting({ count, onRedact }: { count: number; onRedact(part: MatchPart): void }) {
  const isBusy = useSlice(blocked);
  // What it still finds would stay readable, though nothing says so.
  const isSearching = useSlice(searchState, ({ running }) => !!running);
  const [which, setWhich] = useState<MatchPart['which']>('all');
  const [length, setLength] = useState(4);
  const [from, setFrom] = useState(1);
  const [to, setTo] = useState(4);
  const part: MatchPart =
    which === 'range' ? { which, from, to } : which === 'all' ? { which } : { which, count: length };
  return (
    <>
      <Row>
        <Select label={t('Caviarder')} value={which} options={PARTS} onChange={setWhich} />
        {(which === 'first' || which === 'last') && (
          <NumberField aria-label={t('Nombre de caractères')} min={1} max={50} value={length} onChange={setLength} />
        )}
        {which === 'range' && (
          <>
            <NumberField aria-label={t('Du caractère')} min={1} max={200} value={from} onChange={setFrom} />
            {t('au')}
            <NumberField aria-label={t('Au caractère')} min={1} max={200} value={to} onChange={setTo} />
          </>
        )}
      </Row>
      <Button
        kind="primary"
        title={
          isSearching
            ? t('Attendez la fin de la recherche, ou arrêtez-la : elle peut trouver d’autres occurrences.')
            : t('Marquer les occurrences cochées pour le caviardage (supprimées définitivement à l’enregistrement)')
        }
        {...pressable(!isBusy && !isSearching && count > 0, () => onRedact(part))}
      >
        {t('Caviarder les {count} occurrence(s) cochée(s)', { count })}
      </Button>
    </>
  );
}
