import type { BuildResult } from '../../../../core/build/build';
import type { FlattenChoice } from '../../../../core/flattening/flattenChoice';
import { t } from '../../../i18n';
import { baseName } from '../../../state/document/document';
import { cutAnswers } from '../../../state/forms/cutAnswers';
import { formAnswers } from '../../../state/forms/forms';
import type { AppWindow } from '../../../window/appWindow';
import { leftOut, withSignatures } from '../../files/saving/leftOut';
import { saveCopy } from '../../files/saving/saveCopy';

/** Writes a copy of the document in which all this is part of the pages. The document and its file stay as they are. */
export const saveFlattened = (app: AppWindow, flatten: FlattenChoice) =>
  app.run(t('enregistrement'), app =>
    saveCopy(app, {
      of: 'document',
      name: `${app.get(baseName)} (aplati).pdf`,
      make: app =>
        app.doc.build(undefined, {
          flatten,
          title: app.get(baseName),
          signal: app.signal,
          onProgress: app.track(t('Copie aplatie')),
        }),
      says: (built, location) =>
        [whatWasSaved(built, location), flatten.fields && cutAnswers(app, app.get(formAnswers))]
          .filter(Boolean)
          .join(' — '),
    }),
  );

function whatWasSaved(built: BuildResult, location: string) {
  const done =
    leftOut(built, t('Copie aplatie enregistrée')) || t('Copie aplatie enregistrée : {location}', { location });
  const join = built.keptFields.join(', ');
  const kept =
    join && t('ces champs restent modifiables, car les pages ne peuvent pas montrer leur réponse : {join}', { join });
  return withSignatures([done, kept].filter(Boolean).join(' — '), built);
}
