import { plain, plainWords } from '../../../shared/withoutAccents';
import { COMMAND_IDS, COMMANDS, type CommandId } from '../../commands';
import { t } from '../../i18n';
import { hasHelper } from '../../startUp';

/** What people type for a command that is called otherwise. Each language has its own words. */
const OTHER_WORDS: { readonly [Id in CommandId]?: string } = {
  splitDocument: t('scinder fractionner séparer couper un PDF'),
  add: t('fusionner regrouper réunir fichiers'),
  optimize: t('compresser poids fichier trop lourd'),
  headerFooter: t('numéro de page numéroter'),
  manageSignatures: t('signature manuscrite signer parapher'),
  digitalSign: t('signer un document'),
  searchRedact: t('noircir anonymiser cacher masquer des noms, données personnelles'),
  protect: t('verrouiller protéger protection chiffrer crypter code'),
  protectCertificates: t('protéger protection crypter destinataire'),
  removeProtection: t('déverrouiller enlever mot de passe'),
  delete: t('enlever effacer une page'),
  rotatePages: t('tourner'),
  sendMail: t('courriel'),
  toc: t('sommaire'),
  advancedEdit: t('éditeur avancé, corriger modifier le texte'),
  exportImages: t('transformer en jpg photo'),
  saveAsPdfA: t('archiver archives'),
  saveAsStandard: t('imprimeur'),
  checkConformance: t('conforme valider'),
  accessibilityCheck: t('PDF/UA handicap'),
  sanitize: t('métadonnées'),
  properties: t('métadonnées'),
  runOcr: t('reconnaissance cherchable'),
  options: t('langue préférences paramètres'),
  manual: t('aide mode d’emploi notice'),
  insertBlank: t('ajouter une page'),
  togglePages: t('changer l’ordre, déplacer une page'),
  verifySignatures: t('contrôler une signature'),
  undo: t('revenir en arrière'),
  insertImage: t('photo logo'),
  exportGray: t('noir et blanc'),
  fromFile: t('mettre transformer en PDF'),
  scan: t('papier'),
  zoomIn: t('agrandir'),
  toggleBookmarks: t('marque-page'),
  exportWord: t('transformer en Word'),
  themeDark: t('mode sombre'),
  saveAs: t('enregistrer en PDF'),
};

/** Below it, commands and phrase have hardly more than an article in common. */
const LEAST_SHARED = 4;

const namesOf = (id: CommandId) => `${COMMANDS[id].label} ${OTHER_WORDS[id] ?? ''}`;
const textOf = (id: CommandId) => `${namesOf(id)} ${COMMANDS[id].description ?? ''}`;

/**
 * Labels that begin with all that is typed, then those with the first word, then those that hold every word, then
 * descriptions; the shorter first.
 */
export function searchCommands(query: string, limit = 8): CommandId[] {
  const words = plainWords(query);
  const [first] = words;
  if (!first) return [];
  const holdsAll = (text: string) => {
    const letters = plain(text);
    return words.every(word => letters.includes(word));
  };

  const ids = COMMAND_IDS.filter(id => id !== 'windowsSearch' || hasHelper);
  const found = ids
    .filter(id => holdsAll(textOf(id)))
    .map(id => {
      const label = plainWords(COMMANDS[id].label).join(' ');
      const tier = label.startsWith(words.join(' ')) ? -1 : label.startsWith(first) ? 0 : holdsAll(namesOf(id)) ? 1 : 2;
      return { id, tier, score: tier * 1000 + label.length };
    })
    .sort((a, b) => a.score - b.score);
  // Of a phrase, other words and descriptions hold only a part by chance.
  const isNamed = found.some(({ id, tier }) => tier < 2 && (words.length === 1 || holdsAll(COMMANDS[id].label)));
  const likely = isNamed ? [] : likelyCommands(query, ids);
  return [...new Set([...likely, ...found.map(({ id }) => id)])].slice(0, limit);
}

/** Of a word, what its other forms have too. */
const stemOf = (word: string) => word.slice(0, Math.max(4, Math.round(word.length * 0.65)));

/**
 * For phrases such as « importer des commentaires ». A word counts the more the fewer commands have it, and twice in a
 * name: so articles hardly matter, in any language. Those of one or two letters would begin many words.
 */
function likelyCommands(phrase: string, ids: readonly CommandId[]) {
  const wordsOf = (text: string) => plain(text).match(/[\p{L}\d]+/gu) ?? [];
  const spaced = (text: string) => ` ${wordsOf(text).join(' ')} `;
  const commands = ids.map(id => ({ id, names: spaced(namesOf(id)), text: spaced(textOf(id)) }));
  const parts = wordsOf(phrase).map(word => {
    const start = word.length < 3 ? ` ${word} ` : ` ${stemOf(word)}`;
    const { length } = commands.filter(({ text }) => text.includes(start));
    return { start, weight: Math.log(commands.length / length) };
  });
  const scored = commands.map(({ id, names, text }) => {
    const shared = parts.filter(({ start }) => text.includes(start));
    return { id, score: shared.reduce((sum, { start, weight }) => sum + weight * (names.includes(start) ? 2 : 1), 0) };
  });
  const best = Math.max(...scored.map(({ score }) => score));
  if (best < LEAST_SHARED) return [];
  return scored
    .filter(({ score }) => score > best / 2)
    .sort((a, b) => b.score - a.score || COMMANDS[a.id].label.length - COMMANDS[b.id].label.length)
    .map(({ id }) => id);
}
