// What people do with a comment besides changing it: they tick it, judge it and answer it.
import type { Annotation, MigrationState, ReviewState } from '../../../core/comments/annotation';
import { answered } from '../../../core/comments/answered';
import { french } from '../../../core/i18n';
import { authorState } from '../../state/comments/author';
import { changeComment } from '../../state/comments/comments';
import type { CommentSelection } from '../../state/selection';
import type { AppWindow } from '../../window/appWindow';

const now = () => new Date().toISOString();

/** What a file says of an unknown author is French, whoever reads it. */
const signature = (app: AppWindow) => app.get(authorState).author || french('Anonyme');

export const setMarked = (app: AppWindow, place: CommentSelection, on: boolean) =>
  changeComment(app, place, ({ marked: _, ...comment }) => ({ ...comment, ...(on && { marked: true }) }));

/** Null takes the state away. */
export const setReview = (app: AppWindow, place: CommentSelection, state: ReviewState | null) =>
  changeComment(app, place, comment => ({
    ...comment,
    review: state && { state, author: signature(app), modified: now() },
  }));

export const setMigration = (app: AppWindow, place: CommentSelection, migrated: MigrationState) =>
  changeComment(app, place, comment => ({ ...comment, migrated }));

const withReplies = (comment: Annotation, replies: Annotation['replies']): Annotation => ({ ...comment, replies });

export const addAnswer = (app: AppWindow, place: CommentSelection, contents: string) =>
  changeComment(app, place, comment => answered(comment, app.get(authorState).author, contents));

export const changeAnswer = (app: AppWindow, place: CommentSelection, id: string, contents: string) =>
  changeComment(app, place, comment =>
    withReplies(
      comment,
      comment.replies?.map(answer => (answer.id === id ? { ...answer, contents, modified: now() } : answer)),
    ),
  );

export const removeAnswer = (app: AppWindow, place: CommentSelection, id: string) =>
  changeComment(app, place, comment =>
    withReplies(
      comment,
      comment.replies?.filter(answer => answer.id !== id),
    ),
  );
