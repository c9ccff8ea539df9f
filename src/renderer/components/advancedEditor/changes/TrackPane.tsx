import './changes.css';
import { useDeferredValue, useMemo } from 'react';
import type { Change } from '../../../../core/advancedEditor/changes/followedChanges';
import { type DiffPart, diffCounts, diffWords } from '../../../../core/advancedEditor/textRules/diffWords';
import { t } from '../../../i18n';
import { laidOutPages } from '../../../state/advancedEditor/editorUi';
import { acceptChanges, followedChanges, isFollowing, rejectChanges } from '../../../state/advancedEditor/following';
import { useAppWindow, useSlice } from '../../../window/hooks';
import { Button } from '../../kit/controls/Button';
import { Row } from '../../kit/controls/fields';
import { LongList } from '../../kit/lists/LongList';
import { boxLabel } from '../objects/boxLabel';
import { describeChange } from './describeChange';
import { goChange } from './goChange';

/** In pixels. */
const LIKELY_HEIGHT = 130;

/** All that has changed since the changes are followed. */
export function TrackPane() {
  const app = useAppWindow();
  const isOn = useSlice(isFollowing);
  // Whoever types sees his letter first.
  const changes = useDeferredValue(useSlice(followedChanges));
  const pages = useSlice(laidOutPages);
  const rows = useMemo(() => {
    const numbers = new Map(pages.map(({ id }, index) => [id, index + 1]));
    return changes.map(change => ({
      key: change.key,
      likelyHeight: LIKELY_HEIGHT,
      change,
      number: numbers.get(change.pageId) ?? 0,
    }));
  }, [changes, pages]);

  return (
    <div className="followed-changes">
      <p className="hint">
        {isOn
          ? t('Suivi activé : chaque paragraphe modifié est listé avec ses ajouts et ses suppressions.')
          : t('Suivi désactivé (onglet Révision : « Suivre les modifications »).')}
      </p>
      {changes.length > 0 ? (
        <>
          <Row>
            <Button onClick={() => acceptChanges(app)}>{t('Accepter tout')}</Button>
            <Button onClick={() => rejectChanges(app)}>{t('Rejeter tout')}</Button>
          </Row>
          <LongList role="list" aria-label={t('Suivi')} rows={rows} selectedKey={undefined} arrangement="">
            {({ change, number }) => <FollowedChange key={change.key} change={change} number={number} />}
          </LongList>
        </>
      ) : (
        <p>{t('Aucune modification suivie.')}</p>
      )}
    </div>
  );
}

function FollowedChange({ change, number }: { change: Change; number: number }) {
  const app = useAppWindow();
  const { label, before, after } = describeChange(change, number);
  const parts = useMemo(() => diffWords(before, after), [before, after]);
  return (
    // biome-ignore lint/a11y/useSemanticElements: its list draws only what is near the view
    <div role="listitem" aria-label={label} className="followed-change">
      <Button kind="plain" onClick={() => void goChange(app, change)}>
        {label}
      </Button>
      <span className="hint">{kindOf(change, parts)}</span>
      <Difference parts={parts} />
      <Row>
        <Button onClick={() => acceptChanges(app, [change])}>{t('Accepter')}</Button>
        <Button onClick={() => rejectChanges(app, [change])}>{t('Rejeter')}</Button>
      </Row>
    </div>
  );
}

function kindOf(change: Change, parts: readonly DiffPart[]) {
  if (change.kind === 'page') return '';
  const box = change.kind === 'box' && (change.after ?? change.before);
  if (box) return boxLabel(box);
  const { ins, del } = diffCounts(parts);
  return ins || del ? t('+{ins} / −{del} mot(s)', { ins, del }) : t('mise en forme modifiée');
}

const TAGS = { same: 'span', ins: 'ins', del: 'del' } as const;

function Difference({ parts }: { parts: readonly DiffPart[] }) {
  let end = 0;
  return (
    <p className="difference">
      {parts.map(({ kind, text }) => {
        const Tag = TAGS[kind];
        end += text.length;
        return <Tag key={end}>{text}</Tag>;
      })}
    </p>
  );
}
