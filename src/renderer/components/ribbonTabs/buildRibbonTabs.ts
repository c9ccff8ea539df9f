import { t } from '../../i18n';
import type { RibbonInputs } from '../../state/frame/ribbonInputs';
import { FORMAT_TOOLS, type Tool } from '../../state/tools';
import type { RibbonTab } from '../ribbon/Ribbon';
import { commentArrange } from './arrangeMenus';
import { commentFormat } from './CommentFormat';
import { group, tool } from './controls';
import { PLAIN_TABS } from './plainTabs';
import { textFormat } from './TextFormat';

export const TEXT_TAB: RibbonTab = {
  id: 'format-texte',
  label: t('Format du texte'),
  contextual: true,
  content: [textFormat, group(t('Vérifier'), 'spellCheck')],
};

const SELECT_HINT = t('Sélectionner, déplacer, double-clic pour modifier un texte ajouté (Échap)');

const COMMENT_TAB: RibbonTab = {
  id: 'format-commentaire',
  label: t('Format du commentaire'),
  contextual: true,
  content: [
    commentFormat,
    commentArrange,
    group(t('Sélection'), tool('select', 'select', t('Sélectionner'), SELECT_HINT)),
  ],
};

export const isTextTool = (tool: Tool) => tool === 'editText' || tool === 'addText';

const WITH_TEXT = [...PLAIN_TABS, TEXT_TAB];
const WITH_COMMENT = [...PLAIN_TABS, COMMENT_TAB];
const WITH_BOTH = [...WITH_TEXT, COMMENT_TAB];

/** The same tabs are the same list: the ribbon as a whole is drawn again only when one comes or goes. */
export function buildRibbonTabs({
  hasDoc,
  settings: { tool },
  selectedComment,
  formatsText,
}: RibbonInputs): readonly RibbonTab[] {
  if (!hasDoc) return PLAIN_TABS;
  const formatsComment = !!selectedComment || FORMAT_TOOLS.some(other => other === tool);
  if (isTextTool(tool) || formatsText) return formatsComment ? WITH_BOTH : WITH_TEXT;
  return formatsComment ? WITH_COMMENT : PLAIN_TABS;
}
