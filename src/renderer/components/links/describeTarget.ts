/*
 * Puts link targets into words for tooltips and lists. describeTarget words one target, and
 * describeChain joins the later ones behind it, giving an empty string when there are none.
 */
import { LINK_COMMANDS, type LinkTarget } from '../../../core/document/linkTarget';
import { ACTION_LABELS } from '../../../core/forms/actions/formAction';
import { t } from '../../i18n';

/**
 * Undefined for a page that is not in the document; callers supply the lookup, so the wording
 * needs no access to the state.
 */
export type PageNumberOf = (pageId: string) => number | undefined;

/** Where a link leads. */
export function describeTarget(target: LinkTarget, pageNumberOf: PageNumberOf): string {
  // There is no default case: with strict null checks, a new kind without a text here fails to
  // compile, because the function must return a string.
  switch (target.kind) {
    case 'url':
      return target.url;
    case 'file':
      return t('Ouvrir {name}', { name: target.path }) + (target.page ? t(', page {page}', { page: target.page }) : '');
    case 'attachment':
      return t('Ouvrir la pièce jointe « {attachment} »', { attachment: target.name });
    case 'command':
      return t(LINK_COMMANDS[target.command]);
    case 'dest':
      return t('Destination « {name} »', { name: target.name });
    case 'form':
      return t(ACTION_LABELS[target.action.kind]);
    case 'other':
      return t('Action « {type} » du fichier, conservée sans être exécutée ici', { type: target.type });
    case 'page': {
      const x = pageNumberOf(target.pageId);
      return x ? t('Lien vers la page {x}', { x }) : t('Lien vers une page retirée du document');
    }
  }
}

/** What comes after the target, to go on from its description. */
export const describeChain = (then: readonly LinkTarget[] = [], pageNumberOf: PageNumberOf): string =>
  then.map(next => t(', puis ') + describeTarget(next, pageNumberOf)).join('');
