// The small window that tells of a failure which the program has survived.
import type { Desktop } from '../../bridge/contract';
import type { CrashCause } from '../../bridge/journal';
import { SUPPORT_EMAIL as address } from '../../shared/support';
import { lang, locale, t } from '../i18n';
import { element, failurePage, supportButtons } from './pieces';

function explanationOf(kind?: CrashCause['kind']) {
  if (kind === 'arret-brutal')
    return t(
      'La session précédente ne s’est pas terminée normalement. S’il existait des copies de récupération de vos modifications, elles vous ont été proposées.',
    );
  if (kind === 'principal')
    return t(
      'Une erreur inattendue s’est produite dans Ostrel PDF. Vous pouvez continuer à travailler ; si le logiciel se comporte mal, enregistrez vos documents puis redémarrez-le.',
    );
  return t(
    'L’affichage d’un onglet s’est arrêté ; Ostrel PDF l’a rechargé. Vos fichiers enregistrés ne sont pas touchés. S’il existait une copie de récupération de vos modifications, elle vous a été proposée.',
  );
}

const sendingTexts = (isReported: unknown) =>
  isReported
    ? [
        t(
          'Ce problème a été signalé automatiquement à VEXA Duzavevirare, sans le contenu de vos documents : vous n’avez rien à faire.',
        ),
        t('S’il se répète, vous pouvez aussi enregistrer le rapport complet et l’envoyer à {address}.', { address }),
      ]
    : [
        t('Pour nous aider à corriger ce problème : enregistrez le rapport, puis envoyez ce fichier à {address}.', {
          address,
        }),
        t(
          'Le rapport décrit le poste et le logiciel et contient le journal, jamais le contenu de vos documents ni vos mots de passe. Aucun e-mail n’est envoyé automatiquement.',
        ),
      ];

async function show(desktop: Desktop) {
  const [cause, isReported] = await Promise.all([
    desktop.crashInfo().catch(() => null),
    desktop.errorReportsGet().catch(() => null),
  ]);
  const title =
    cause?.kind === 'arret-brutal'
      ? t('Ostrel PDF s’est arrêté brutalement la dernière fois')
      : t('Ostrel PDF a rencontré un problème');
  const reason = cause && [new Date(cause.at).toLocaleString(locale), cause.detail].filter(Boolean).join(' — ');
  const [sending = '', hint = ''] = sendingTexts(isReported);
  const { note, button, report, row } = supportButtons(desktop, 'plantage');
  report.className = 'primary';

  document.body.replaceChildren(
    failurePage(
      element('h1', { id: 'title' }, `⚠ ${title}`),
      element('p', { id: 'explanation' }, explanationOf(cause?.kind)),
      element('pre', {}, reason ?? t('cause inconnue')),
      element('p', {}, element('strong', {}, sending)),
      element('p', { className: 'hint' }, hint),
      row,
      note,
      element('footer', { className: 'failure-buttons' }, button(t('Fermer'), desktop.closeCrashWindow)),
    ),
  );
  report.focus();
}

const { desktop } = window;
document.documentElement.lang = lang;
if (desktop) {
  addEventListener('keydown', press => press.key === 'Escape' && desktop.closeCrashWindow());
  desktop.onCrashInfoChanged(() => show(desktop));
  await show(desktop);
}
