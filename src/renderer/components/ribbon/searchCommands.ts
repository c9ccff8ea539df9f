import { plain, plainWords } from '../../../shared/withoutAccents';
import { COMMAND_IDS, COMMANDS, type CommandId } from '../../commands';
import { t } from '../../i18n';
import { hasHelper } from '../../startUp';

/** What people type for a command that is called otherwise. Each language has its own words. */
const OTHER_WORDS: { readonly [Id in CommandId]?: string } = {
  splitDocument: t('scinder fractionner séparer'),
  add: t('fusionner regrouper'),
  optimize: t('compresser poids'),
  headerFooter: t('numéro de page numéroter'),
  manageSignatures: t('signature manuscrite signer parapher'),
  digitalSign: t('signer'),
  searchRedact: t('noircir anonymiser'),
  protect: t('verrouiller protéger protection chiffrer crypter code'),
  protectCertificates: t('protéger protection crypter destinataire'),
  removeProtection: t('déverrouiller'),
  delete: t('enlever effacer'),
  rotatePages: t('tourner'),
  sendMail: t('courriel'),
  toc: t('sommaire'),
  advancedEdit: t('corriger'),
  exportImages: t('jpg photo'),
  saveAsPdfA: t('archiver archives'),
  saveAsStandard: t('imprimeur'),
  checkConformance: t('conforme valider'),
  accessibilityCheck: t('PDF/UA handicap'),
};

/** Labels that begin with the first word, then those that hold every word, then descriptions; the shorter first. */
export function searchCommands(query: string, limit = 8): CommandId[] {
  const words = plainWords(query);
  const [first] = words;
  if (!first) return [];
  const holdsAll = (text: string) => words.every(word => text.includes(word));

  return COMMAND_IDS.flatMap(id => {
    if (id === 'windowsSearch' && !hasHelper) return [];
    const label = plain(COMMANDS[id].label);
    const named = `${label} ${plain(OTHER_WORDS[id] ?? '')}`;
    if (!holdsAll(`${named} ${plain(COMMANDS[id].description ?? '')}`)) return [];
    const tier = label.startsWith(first) ? 0 : holdsAll(named) ? 1 : 2;
    return { id, score: tier * 1000 + label.length };
  })
    .sort((a, b) => a.score - b.score)
    .slice(0, limit)
    .map(({ id }) => id);
}
