import { lang, t } from '../../../i18n';
import { setNotice, setStatus } from '../../../state/frame/status';
import { loadSpellerFor } from '../../../state/spelling/speller';
import type { AppWindow } from '../../../window/appWindow';
import { spellCheckUi } from '../spellCheckUi';
import { documentLanguage } from './documentLanguage';

export const beginCheck = (app: AppWindow) =>
  app.run(
    t('orthographe'),
    async app => {
      setStatus(app, t('Lecture du texte à vérifier…'));
      const speller = await loadSpellerFor((await documentLanguage(app)) ?? lang);
      setStatus(app, '');
      if (!speller.empty) return app.set(spellCheckUi, { speller });
      setNotice(
        app,
        t(
          'Aucun dictionnaire pour cette langue sur ce poste : ajoutez-en un dans Fichier › Options › Commentaires et formulaires › Vérification orthographique.',
        ),
      );
    },
    { isBrief: true },
  );
