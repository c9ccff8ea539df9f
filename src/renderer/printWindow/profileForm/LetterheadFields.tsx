import { fileName } from '../../../shared/fileName';
import { Button } from '../../components/kit/controls/Button';
import { Checkbox, Row } from '../../components/kit/controls/fields';
import { t } from '../../i18n';
import type { AskingPartProps } from './formPart';
import { MissingFile } from './MissingFile';
import { pickPdf } from './pickFiles';
import { RemoveButton } from './RemoveButton';

export function LetterheadFields({ profile: { letterhead }, change, attempt }: AskingPartProps) {
  const choose = () =>
    attempt(async () => {
      const path = await pickPdf(t('Papier à en-tête (PDF)'));
      if (path) change({ letterhead: { path, behind: letterhead?.behind ?? true } });
    });
  return (
    <>
      <Row>
        <span className="profile-choice" title={letterhead?.path}>
          {letterhead ? fileName(letterhead.path) : t('Aucun')}
        </span>
        <Button onClick={choose}>{t('Choisir un PDF…')}</Button>
        {letterhead && <RemoveButton onRemove={() => change({ letterhead: null })} />}
      </Row>
      {letterhead && (
        <>
          <MissingFile path={letterhead.path} />
          <Checkbox
            label={t('Derrière le contenu')}
            checked={letterhead.behind}
            onChange={behind => change({ letterhead: { ...letterhead, behind } })}
          />
        </>
      )}
      <p className="hint">{t('La première page du PDF choisi sert de fond à chaque page.')}</p>
    </>
  );
}
