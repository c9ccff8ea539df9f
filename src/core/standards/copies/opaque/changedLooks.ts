import { t } from '../../../i18n';
import { shownList } from '../../rules/shownList';

/** What a copy has to say of pages on which something transparent could not stay as it was seen. */
export const changedLooks = (pages: readonly number[], instead: string) =>
  t(
    'Page(s) {pages} : des éléments transparents sont cachés ou paraissent autrement. Une copie {instead} les garde tels quels.',
    { pages: shownList(pages), instead },
  );
