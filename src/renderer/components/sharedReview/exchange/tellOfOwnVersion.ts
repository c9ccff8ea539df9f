import type { ReviewPublication } from '../../../../core/sharedReview/publication';
import { t } from '../../../i18n';
import { documentState } from '../../../state/document/document';
import { setNotice } from '../../../state/frame/status';
import type { AppWindow } from '../../../window/appWindow';

/**
 * Only its author speaks for a comment: whoever changes the words of another's has them for himself, and hears so once.
 * `since` is the ISO date from which on that counts, and `told` the comments of which he knows.
 */
export function tellOfOwnVersion(
  app: AppWindow,
  publications: readonly ReviewPublication[],
  { names, since, told }: { names: readonly string[]; since: string; told: Set<string> },
) {
  const others = app
    .get(documentState)
    .pages.flatMap(({ annotations }) => annotations)
    .filter(({ id, author, history }) => {
      const isChange = ({ action, author, date }: NonNullable<typeof history>[number]) =>
        action === 'text' && names.includes(author) && date > since;
      return !names.includes(author) && !told.has(id) && history?.some(isChange);
    });
  if (!others.length) return;
  const published = new Map(
    publications.flatMap(({ comments }) => comments.map(({ annotation }) => [annotation.id, annotation.contents])),
  );
  for (const { id, author, contents } of others) {
    if (published.get(id) === contents) continue;
    told.add(id);
    setNotice(
      app,
      t(
        'Relecture partagée : {name} est l’auteur de ce commentaire, et ce que vous y changez reste dans votre document. Répondez-lui pour que les autres le lisent.',
        { name: author || t('anonyme') },
      ),
    );
  }
}
