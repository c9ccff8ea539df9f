import './CommentsPanel.css';
import { useEffect, useEffectEvent, useMemo, useState, useSyncExternalStore } from 'react';
import { NO_FILTERS } from '../../../../core/comments/commentList';
import { t } from '../../../i18n';
import { authorColorsOn } from '../../../state/comments/commentPrefs';
import { commentRefusal, commentsUi } from '../../../state/comments/comments';
import { documentState } from '../../../state/document/document';
import { selection } from '../../../state/selection';
import { setTyped, typedTexts } from '../../../state/typing/typedTexts';
import { useAppWindow, useSlice } from '../../../window/hooks';
import { IconButton } from '../../kit/controls/Button';
import { pressable } from '../../kit/controls/buttonBar';
import { PanelTitle } from '../../kit/PanelTitle';
import { AuthorInput } from '../AuthorInput';
import { showComment } from '../showComment';
import { CommentList } from './CommentList';
import type { RowActions } from './CommentRow';
import { CommentRowMenu } from './CommentRowMenu';
import { commentCount } from './choices';
import { Filters } from './Filters';
import { OptionsMenu } from './OptionsMenu';
import { useListedComments } from './useListedComments';

const NONE: ReadonlySet<string> = new Set();

const without = (set: ReadonlySet<string>, id: string): ReadonlySet<string> =>
  set.has(id) ? new Set([...set].filter(other => other !== id)) : set;

const toggled = (set: ReadonlySet<string>, id: string) => (set.has(id) ? without(set, id) : new Set([...set, id]));

function emptyText(hasSome: boolean, isComplete: boolean) {
  if (!isComplete) return t('Lecture des commentaires…');
  return hasSome
    ? t('Aucun commentaire ne correspond à la recherche ou aux filtres.')
    : t('Aucun commentaire. Choisissez un outil (Surligner, Note, Tampon…) puis cliquez sur la page.');
}

export default function CommentsPanel() {
  const app = useAppWindow();
  const selected = useSlice(selection, ({ comment }) => comment);
  const refusal = useSlice(commentRefusal);
  const colored = useSyncExternalStore(app.subscribe, authorColorsOn);
  const { all, authors, listed, choices, change, filterCount } = useListedComments();
  const [folded, setFolded] = useState(NONE);
  const [closedPages, setClosedPages] = useState(NONE);
  const [histories, setHistories] = useState(NONE);
  const [menu, setMenu] = useState<{ x: number; y: number } | null>(null);

  const actions = useMemo(
    (): RowActions => ({
      select: comment => showComment(app, comment),
      openMenu(comment, at) {
        showComment(app, comment);
        setMenu(at);
      },
      answer: ({ annotationId }) => app.set(commentsUi, { replyRequest: { annotationId } }),
      togglePage: id => setClosedPages(closed => toggled(closed, id)),
      toggleFold: id => setFolded(folded => toggled(folded, id)),
      toggleHistory: id => setHistories(histories => toggled(histories, id)),
    }),
    [app],
  );

  const request = useSlice(commentsUi, ({ replyRequest }) => replyRequest);
  const beginAnswer = useEffectEvent((id: string) => {
    const comment = all.find(({ annotation }) => annotation.id === id);
    if (!comment) return;
    if (!listed.includes(comment)) change({ query: '', filters: NO_FILTERS });
    setClosedPages(without(closedPages, comment.pageId));
    setFolded(without(folded, id));
    if (!app.get(typedTexts).answers.has(id)) setTyped(app, 'answers', id, '');
  });
  useEffect(() => {
    if (request) beginAnswer(request.annotationId);
  }, [request]);

  const foldAll = () => setFolded(new Set(listed.map(({ annotation }) => annotation.id)));
  function unfoldAll() {
    setFolded(NONE);
    setClosedPages(NONE);
  }

  const at = listed.findIndex(({ annotation }) => annotation.id === selected?.annotationId);
  function step(by: 1 | -1) {
    const next = at < 0 ? listed.at(by > 0 ? 0 : -1) : listed[(at + by + listed.length) % listed.length];
    if (next) showComment(app, next);
  }
  const position = at < 0 ? commentCount(listed.length) : t('{x} sur {length}', { x: at + 1, length: listed.length });
  const total = listed.length < all.length && t(' (sur {length})', { length: all.length });
  const hasSome = listed.length > 0;
  const isComplete = useSlice(documentState, ({ commentsRead }) => commentsRead);

  return (
    <div className="comments-panel">
      <PanelTitle>{t('Commentaires')}</PanelTitle>
      <search>
        <div className="comments-line">
          {/* biome-ignore lint/a11y/noLabelWithoutControl: it holds the field */}
          <label>
            {t('Auteur')}
            <AuthorInput />
          </label>
          <OptionsMenu onFold={foldAll} onUnfold={unfoldAll} />
        </div>
        <input
          type="search"
          aria-label={t('Rechercher')}
          placeholder={t('Rechercher dans les commentaires…')}
          value={choices.query}
          onChange={({ target: { value: query } }) => change({ query })}
        />
        <Filters
          {...choices}
          authors={authors}
          count={filterCount}
          hasMigrated={all.some(({ annotation }) => annotation.migrated)}
          onChange={change}
        />
        <div className="comments-line">
          <p role="status" aria-busy={!isComplete}>
            {position}
            {total}
            {!isComplete && '…'}
          </p>
          <IconButton
            icon="collapseAll"
            label={t('Tout réduire')}
            title={t('Réduire tous les commentaires (titre seul)')}
            {...pressable(hasSome, foldAll)}
          />
          <IconButton
            icon="expandAll"
            label={t('Tout développer')}
            title={t('Développer tous les commentaires')}
            {...pressable(hasSome, unfoldAll)}
          />
          <IconButton icon="chevronUp" label={t('Commentaire précédent')} {...pressable(hasSome, () => step(-1))} />
          <IconButton icon="chevronDown" label={t('Commentaire suivant')} {...pressable(hasSome, () => step(1))} />
        </div>
      </search>
      {refusal && <p className="hint">{refusal}</p>}
      {hasSome ? (
        <CommentList
          listed={listed}
          selected={selected}
          byPage={choices.order === 'page'}
          arrangement={JSON.stringify([choices.query, choices.filters, choices.order])}
          closedPages={closedPages}
          folded={folded}
          histories={histories}
          colored={colored}
          refusal={refusal}
          actions={actions}
        />
      ) : (
        <p className="hint">{emptyText(all.length > 0, isComplete)}</p>
      )}
      {menu && (
        <CommentRowMenu
          {...menu}
          folded={folded.has(selected?.annotationId ?? '')}
          actions={actions}
          onClose={() => setMenu(null)}
        />
      )}
    </div>
  );
}
