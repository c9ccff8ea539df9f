import type { Pages } from '../../../../core/document/pageList';
import { authorOf, type LiveState } from '../../../../core/sharedReview/livePages';
import { isBy, type ReviewPublication } from '../../../../core/sharedReview/publication';
import { t } from '../../../i18n';
import { authorState } from '../../../state/comments/author';
import { documentState } from '../../../state/document/document';
import { commentTyping, typing } from '../../../state/typing/commentTyping';
import { setTyped, typedTexts } from '../../../state/typing/typedTexts';
import type { AppWindow } from '../../../window/appWindow';
import { askConfirm } from '../../kit/dialogs/prompts';

/** Others may have deleted the page on which a comment is being written: its words can go elsewhere. */
export async function keepTyped(app: AppWindow, before: Pages, gone: LiveState['gone']) {
  const { typed } = app.get(typing);
  const isItsPage = ({ id }: Pages[number]) => id === typed?.editor.pageId;
  const page = before.find(isItsPage);
  if (!typed || !page || app.get(documentState).pages.some(isItsPage)) return;
  commentTyping.drop?.(app);
  const { contents } = typed.history.present.comment;
  if (!contents.trim()) return;
  const name = authorOf(gone[page.reviewName ?? ''] ?? '');
  await offerCopy(
    t('Page supprimée'),
    t('{name} a supprimé la page où vous écriviez ce commentaire :\n\n{contents}', { name, contents }),
    contents,
  );
}

/**
 * Others take back their comments with the answers below. Those that the user has only begun, or that have not reached the
 * common folder, nobody has seen.
 */
export async function keepAnswers(app: AppWindow, before: Pages, published: readonly ReviewPublication[]) {
  const { author } = app.get(authorState);
  const { answers } = app.get(typedTexts);
  const sent = sentAnswers(published, author);
  const lost = takenBack(app, before).flatMap(({ id, replies = [] }) => {
    const begun = answers.get(id)?.trim();
    if (begun !== undefined) setTyped(app, 'answers', id);
    const unsent = replies.filter(reply => isBy(reply.author, author) && !sent.has(reply.id));
    return [...unsent.map(({ contents }) => contents), ...(begun ? [begun] : [])];
  });
  if (!lost.length) return;
  const contents = lost.join('\n\n');
  await offerCopy(
    t('Commentaire supprimé'),
    t('Son auteur a supprimé un commentaire auquel vous répondiez. Votre réponse :\n\n{contents}', { contents }),
    contents,
  );
}

/** What the user is told of those of his answers that had reached the others, and are gone for all of them now. */
export function aboutGoneAnswers(app: AppWindow, before: Pages, published: readonly ReviewPublication[]) {
  const sent = sentAnswers(published, app.get(authorState).author);
  return takenBack(app, before)
    .flatMap(({ author, replies = [] }) =>
      replies
        .filter(({ id }) => sent.has(id))
        .map(({ contents }) =>
          t('Relecture partagée : {name} a supprimé un commentaire, et avec lui votre réponse « {contents} ».', {
            name: author || t('anonyme'),
            contents,
          }),
        ),
    )
    .join(' ');
}

/** The comments of others that are no longer there. */
function takenBack(app: AppWindow, before: Pages) {
  const { author } = app.get(authorState);
  const left = new Set(app.get(documentState).pages.flatMap(({ annotations }) => annotations.map(({ id }) => id)));
  return before
    .flatMap(({ annotations }) => annotations)
    .filter(comment => !left.has(comment.id) && !isBy(comment.author, author));
}

const sentAnswers = (published: readonly ReviewPublication[], author: string) =>
  new Set(
    published
      .filter(publication => publication.author === author)
      .flatMap(({ said }) => said.flatMap(({ replies }) => replies.map(({ id }) => id))),
  );

/** Others correct or take back comments whose words the user has changed: what he wrote stands in his document alone. */
export async function keepOwnVersions(app: AppWindow, before: Pages) {
  const { author } = app.get(authorState);
  const left = new Map(
    app.get(documentState).pages.flatMap(({ annotations }) => annotations.map(({ id, contents }) => [id, contents])),
  );
  const lost = before
    .flatMap(({ annotations }) => annotations)
    .filter(({ author: by, id, contents, history }) => {
      const last = history?.findLast(({ action }) => action === 'text');
      return !!last && isBy(last.author, author) && !isBy(by, author) && left.get(id) !== contents && contents.trim();
    });
  if (!lost.length) return;
  const contents = lost.map(comment => comment.contents).join('\n\n');
  await offerCopy(
    t('Commentaire modifié'),
    t('Son auteur a modifié ou supprimé un commentaire que vous aviez changé. Votre texte :\n\n{contents}', {
      contents,
    }),
    contents,
  );
}

async function offerCopy(title: string, message: string, contents: string) {
  if (await askConfirm({ title, message, confirm: t('Copier le texte') }))
    await navigator.clipboard.writeText(contents);
}
