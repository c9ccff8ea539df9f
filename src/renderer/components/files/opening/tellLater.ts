// What only few documents need said, some time after they were opened.
import { t } from '../../../i18n';
import { documentState } from '../../../state/document/document';
import { setNotice, status } from '../../../state/frame/status';
import type { AppWindow } from '../../../window/appWindow';

export const invitation = (app: AppWindow) =>
  t(
    'Ce document contient {withFields} champ(s) à remplir : cliquez dans un champ pour le remplir, Tab pour passer au suivant (Formulaires › Surligner les champs).',
    { withFields: app.get(documentState).sources.reduce((count, source) => count + source.fillableCount, 0) },
  );

/**
 * What another program has marked for redaction can still be read by all. What else must be known stays beside this; the
 * invitation to fill in fields goes.
 */
export function tellOfForeignMarks(app: AppWindow, marks: number) {
  const { message, stays } = app.get(status);
  const text = t(
    'Ce document contient {marks} marque(s) de caviardage posée(s) par un autre logiciel (cadres orange en pointillé) : Protection › Appliquer les caviarde ; sinon elles restent telles quelles dans le fichier.',
    { marks },
  );
  setNotice(app, stays && message !== invitation(app) ? `${message} ${text}` : text);
}
