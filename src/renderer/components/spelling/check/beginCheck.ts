import { t } from '../../../i18n';
import { setNotice, setStatus } from '../../../state/frame/status';
import { loadSpeller } from '../../../state/spelling/speller';
import type { AppWindow } from '../../../window/appWindow';
import { spellCheckUi } from '../spellCheckUi';

export const beginCheck = (app: AppWindow) =>
  app.run(t('orthographe'), async app => {
    setStatus(app, t('Lecture du texte à vérifier…'));
    const speller = await loadSpeller();
    setStatus(app, '');
    if (!speller.empty) return app.set(spellCheckUi, { speller });
    setNotice(
      app,
      t(
        'Aucun dictionnaire pour cette langue sur ce poste : ajoutez-en un dans Fichier › Options › Vérification orthographique.',
      ),
    );
  });
