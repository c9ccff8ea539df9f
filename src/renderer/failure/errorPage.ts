// What the core loads into a tab whose interface has failed twice.
import { validColor } from '../../shared/validColor';
import { lang, t } from '../i18n';
import { showTabFailure } from './showTabFailure';

const query = new URLSearchParams(location.search);
const { documentElement: root, body } = document;
const [background, text] = [query.get('fond'), query.get('texte')];

root.lang = lang;
if (validColor(background)) root.style.setProperty('--titlebar-bg', background);
if (validColor(text)) root.style.setProperty('--titlebar-text', text);

if (window.desktop) {
  showTabFailure(body, window.desktop, {
    heading: t('L’interface de cet onglet ne démarre pas'),
    explanation: t(
      'Ostrel PDF l’a déjà rechargée une fois, sans succès. Vos fichiers enregistrés ne sont pas touchés ; si l’enregistrement automatique est actif, les modifications non enregistrées sont proposées à la récupération au rechargement.',
    ),
    reason: query.get('raison') || t('cause inconnue'),
    advice: t('Si rien n’y fait : envoyez le rapport au support, ou lancez Ostrel PDF avec l’option --sans-echec.'),
    origin: 'ecran-erreur',
    resetMessage: t('Affichage remis par défaut depuis l’écran d’erreur'),
  });
}
