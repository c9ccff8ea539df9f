import { completeHeaderFooter } from '../../../core/decorations/completeHeaderFooter';
import { namedTemplates } from './namedTemplates';

export const HEADER_FOOTER_TEMPLATES_KEY = 'quorvin-pdf.headerFooterTemplates';

/** These templates are the plans of the Bates numbering of files as well. */
export const headerFooterTemplates = namedTemplates(HEADER_FOOTER_TEMPLATES_KEY, completeHeaderFooter);
