import { portfolioPdfs, readPortfolio } from '../attachments/readPortfolio';
import { t } from '../i18n';
import { type BatesFacts, countPages, type NumberedPages } from './batesFacts';

/** A PDF that takes numbers. */
export interface NumberedPart extends NumberedPages {
  name: string;
  bytes: Uint8Array;
}

/** What is known of a file that is to be numbered, and the PDFs in it. */
export async function readNumbered(bytes: Uint8Array) {
  let isPortfolio = false as boolean;
  const own = await countPages(bytes, doc => {
    isPortfolio = !!readPortfolio(doc);
  });
  const pdfs = isPortfolio ? await portfolioPdfs(bytes) : null;
  const inside: NumberedPart[] = [];
  for (const { name, bytes } of pdfs ?? []) inside.push({ name, bytes, ...(await countPages(bytes)) });

  const locked = inside.find(({ trouble }) => trouble);
  const facts: BatesFacts = {
    ...own,
    ...(pdfs && {
      portfolio: inside.length,
      inside: {
        // A PDF that can't be numbered keeps all others of the portfolio from it.
        pages: locked ? 0 : inside.reduce((sum, { pages }) => sum + pages, 0),
        ...(locked && { trouble: t('« {name} » : {error}', { name: locked.name, error: locked.trouble }) }),
      },
    }),
  };
  return { facts, inside };
}
