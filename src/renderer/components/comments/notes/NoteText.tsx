/*
 * Gives the text of a comment, then each reply in its order with its author.
 */
import type { Annotation } from '../../../../core/comments/annotation';
import { t } from '../../../i18n';

/** What a comment says, and what was answered. */
export function NoteText({ comment: { contents, replies }, empty }: { comment: Annotation; empty?: string }) {
  // Text of spaces alone counts as none; without `empty` its paragraph is left out.
  const text = contents.trim() ? contents : empty;
  return (
    <>
      {text && <p>{text}</p>}
      {replies?.map(({ id, author, contents }) => (
        <p key={id}>
          <b>{author || t('Anonyme')}</b>
          {t(' : ')}
          {contents}
        </p>
      ))}
    </>
  );
}
