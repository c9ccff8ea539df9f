import { type CSSProperties, type MouseEvent, memo, useState } from 'react';
import { type Annotation, type AnnotationReply, isWritten } from '../../../../core/comments/annotation';
import { authorColor } from '../../../../core/comments/authorColor';
import type { ListedComment } from '../../../../core/comments/commentList';
import { describeAnnotation, HISTORY_LABELS, MIGRATION_LABELS, REVIEW_LABELS } from '../../../../core/comments/labels';
import { rewrite } from '../../../../core/comments/text/textFrame';
import { hexOf } from '../../../../core/geometry/color';
import { contentDate } from '../../../../core/sharedReview/contentOf';
import { t } from '../../../i18n';
import { Icon, type IconName } from '../../../icons/Icon';
import { authorState } from '../../../state/comments/author';
import { changeComment, isByAnother, removeComment } from '../../../state/comments/comments';
import type { CommentSelection } from '../../../state/selection';
import { typedTexts } from '../../../state/typing/typedTexts';
import { useAppWindow, useSlice } from '../../../window/hooks';
import { Button, IconButton } from '../../kit/controls/Button';
import { Select } from '../../kit/controls/fields';
import { shownDate } from '../../kit/shownDate';
import { changeAnswer, removeAnswer, setMarked, setReview } from '../discussComment';
import { AnswerField } from './AnswerField';
import { STATES } from './choices';
import { WrittenText } from './WrittenText';

const KIND_ICONS: Partial<Record<Annotation['kind'], IconName>> = { caret: 'editText', freetext: 'textBox' };

const iconOf = ({ kind }: Annotation) => KIND_ICONS[kind] ?? (kind as IconName);

export interface RowActions {
  select(comment: ListedComment): void;
  openMenu(comment: ListedComment, at: { x: number; y: number }): void;
  answer(place: CommentSelection): void;
  togglePage(pageId: string): void;
  toggleFold(id: string): void;
  toggleHistory(id: string): void;
}

interface CommentRowProps extends ListedComment {
  actions: RowActions;
  /** In the list, from 1. */
  rank: number;
  count: number;
  selected: boolean;
  /** Tab stops at it, and at what it holds. */
  isTabStop: boolean;
  folded: boolean;
  showsHistory: boolean;
  /** Authors have colours of their own. */
  colored: boolean;
  /** Why nothing can be changed. */
  refusal: string | null;
}

export const CommentRow = memo((row: CommentRowProps) => {
  const { annotation: comment, index, pageId, actions, selected, folded, refusal } = row;
  const app = useAppWindow();
  const place = { pageId, annotationId: comment.id };
  const label = describeAnnotation(comment);
  const listed = { annotation: comment, index, pageId };
  const tabIndex = row.isTabStop ? undefined : -1;
  const isOn = ({ target }: MouseEvent, selector: string) => !!(target as Element).closest(selector);

  return (
    // biome-ignore lint/a11y/useKeyWithClickEvents: the list has the keys
    <article
      className="comment-row"
      aria-label={[label, comment.author || t('Anonyme'), `${t('Page')} ${index + 1}`].join(', ')}
      aria-posinset={row.rank}
      aria-setsize={row.count}
      aria-current={selected || undefined}
      tabIndex={row.isTabStop ? 0 : -1}
      onClick={click => isOn(click, 'button, input, select, .comment-answer textarea') || actions.select(listed)}
      onContextMenu={click => {
        if (isOn(click, 'input, textarea, select')) return;
        click.preventDefault();
        actions.openMenu(listed, { x: click.clientX, y: click.clientY });
      }}
    >
      <header>
        <input
          type="checkbox"
          tabIndex={tabIndex}
          aria-label={t('Cocher ce commentaire (relu, traité…)')}
          title={refusal ?? t('Cocher ce commentaire (relu, traité…)')}
          disabled={!!refusal}
          checked={!!comment.marked}
          onChange={({ target }) => setMarked(app, place, target.checked)}
        />
        <IconButton
          className="comment-fold"
          icon={folded ? 'chevronRight' : 'chevronDown'}
          label={folded ? t('Développer') : t('Réduire')}
          tabIndex={tabIndex}
          aria-expanded={!folded}
          onClick={() => actions.toggleFold(comment.id)}
        />
        <span className="comment-kind" title={label} style={colorOf(comment.color)}>
          <Icon name={iconOf(comment)} />
        </span>
        <b title={label}>{label}</b>
        {comment.review && <ReviewBadge review={comment.review} />}
        <span className="hint">
          {t('p.')} {index + 1}
        </span>
        <IconButton
          className="comment-delete"
          icon="dismiss"
          label={t('Supprimer')}
          title={refusal ?? t('Supprimer')}
          tabIndex={tabIndex}
          disabled={!!refusal}
          onClick={() => removeComment(app, place)}
        />
      </header>
      {!folded && (
        <>
          <Origin {...row} tabIndex={tabIndex} />
          {row.showsHistory && <History comment={comment} />}
          <CommentText comment={comment} place={place} refusal={refusal} tabIndex={tabIndex} />
          {comment.replies?.map(answer => (
            <Answer key={answer.id} answer={answer} place={place} {...row} tabIndex={tabIndex} />
          ))}
          <Discussion {...row} place={place} />
        </>
      )}
    </article>
  );
});

const colorOf = (color: Annotation['color']) => ({ '--own-colour': hexOf(color) }) as CSSProperties;

function ReviewBadge({ review: { state, author, modified } }: { review: NonNullable<Annotation['review']> }) {
  const x = t(REVIEW_LABELS[state]);
  const title = t('{x} par {x2} le {formatDate}', {
    x,
    x2: author || t('Anonyme'),
    formatDate: shownDate(modified) ?? '—',
  });
  return (
    <span className={`comment-state ${state}`} title={title}>
      {x}
    </span>
  );
}

function Author({ name, colored }: { name: string; colored: boolean }) {
  if (!name) return t('Anonyme');
  if (!colored) return <bdi>{name}</bdi>;
  return (
    <bdi className="comment-author" style={colorOf(authorColor(name))}>
      {name}
    </bdi>
  );
}

type PartProps = CommentRowProps & { tabIndex: number | undefined };

/** Who wrote it, and when it was last changed itself: an answer has a date of its own. */
function Origin({ annotation: comment, colored, showsHistory, actions, tabIndex }: PartProps) {
  const { length: n } = comment.history ?? [];
  const date = shownDate(contentDate(comment));
  return (
    <p className="comment-origin">
      <Author name={comment.author} colored={colored} />
      {date && ` · ${date}`}
      {comment.migrated && ` · ${t('migration :')} ${t(MIGRATION_LABELS[comment.migrated])}`}
      {n > 0 && (
        <Button
          kind="plain"
          tabIndex={tabIndex}
          aria-expanded={showsHistory}
          onClick={() => actions.toggleHistory(comment.id)}
        >
          {showsHistory ? t('Masquer l’historique') : t('Historique ({n})', { n })}
        </Button>
      )}
    </p>
  );
}

function History({ comment: { created, author, history = [] } }: { comment: Annotation }) {
  const line = (date: string, who: string, what: string) =>
    `${shownDate(date) ?? '—'} — ${who || t('Anonyme')} : ${what}`;
  return (
    <ul className="comment-history">
      <li>{line(created, author, t('créé'))}</li>
      {history.map(({ date, author, action, state }, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: entries only come at the end
        <li key={index}>
          {line(date, author, t(HISTORY_LABELS[action]))}
          {action === 'state' && ` ${t('« {label} »', { label: state ? t(REVIEW_LABELS[state]) : t('aucun') })}`}
        </li>
      ))}
    </ul>
  );
}

/** Whoever clicks on the words of another wants to answer: they can be changed after a double-click. */
function useOthersWords(by: Pick<Annotation, 'author'>) {
  const app = useAppWindow();
  useSlice(authorState);
  const [isOpen, setOpen] = useState(false);
  if (isOpen || !isByAnother(app, by)) return {};
  const title = t('De {name} : répondez-lui. Un double-clic permet de changer ses mots.', { name: by.author });
  return { readOnly: true, title, onDoubleClick: () => setOpen(true) };
}

interface CommentTextProps {
  comment: Annotation;
  place: CommentSelection;
  refusal: string | null;
  tabIndex: number | undefined;
}

function CommentText({ comment, place, refusal, tabIndex }: CommentTextProps) {
  const app = useAppWindow();
  const isShown = isWritten(comment);
  const isProtected =
    comment.locked && t('Commentaire protégé : décochez « Protégé » dans ses propriétés pour le modifier.');
  const why = refusal ?? isProtected;
  const others = useOthersWords(comment);
  return (
    <WrittenText
      {...others}
      id={comment.id}
      text={comment.contents}
      placeholder={isShown ? t('Texte affiché') : t('Ajouter un commentaire…')}
      aria-label={isShown ? t('Texte affiché') : t('Commentaire')}
      tabIndex={tabIndex}
      {...(why && { readOnly: true, title: why })}
      onChange={text => changeComment(app, place, (present, view) => rewrite(present, text, view))}
    />
  );
}

function Answer({
  answer,
  place,
  colored,
  refusal,
  tabIndex,
}: PartProps & { answer: AnnotationReply; place: CommentSelection }) {
  const app = useAppWindow();
  const date = shownDate(answer.created);
  const others = useOthersWords(answer);
  return (
    <div className="comment-answer">
      <p className="comment-origin">
        <Icon name="answer" className="sign" /> <Author name={answer.author} colored={colored} />
        {date && ` · ${date}`}
        <IconButton
          className="comment-delete"
          icon="dismiss"
          label={t('Supprimer la réponse')}
          title={refusal ?? t('Supprimer la réponse')}
          tabIndex={tabIndex}
          disabled={!!refusal}
          onClick={() => removeAnswer(app, place, answer.id)}
        />
      </p>
      <WrittenText
        {...others}
        id={answer.id}
        text={answer.contents}
        aria-label={t('Réponse')}
        tabIndex={tabIndex}
        {...(refusal && { readOnly: true, title: refusal })}
        onChange={text => changeAnswer(app, place, answer.id, text)}
      />
    </div>
  );
}

/** What can be answered. An answer that was begun is remembered on the rows that are not selected. */
function Discussion({
  annotation: comment,
  place,
  selected,
  refusal,
  actions,
}: CommentRowProps & { place: CommentSelection }) {
  const app = useAppWindow();
  const begun = useSlice(typedTexts, ({ answers }) => answers.get(comment.id));
  if (!selected) return begun?.trim() ? <p className="comment-begun">{t('Réponse à terminer')}</p> : null;
  return (
    <div className="comment-discussion">
      {begun === undefined ? (
        <>
          <Button disabled={!!refusal} title={refusal ?? undefined} onClick={() => actions.answer(place)}>
            {t('Répondre')}
          </Button>
          <Select
            aria-label={t('État du commentaire')}
            disabled={!!refusal}
            title={refusal ?? undefined}
            value={comment.review?.state ?? null}
            options={STATES}
            onChange={state => setReview(app, place, state)}
          />
        </>
      ) : (
        <AnswerField place={place} text={begun} />
      )}
    </div>
  );
}
