import type { PrintSettings } from '../../../bridge/printWindow';
import type { CloudService, PrintProfile } from '../../../core/printProfiles/printProfile';
import { fileName } from '../../../shared/fileName';
import { Checkbox, optionsOf, Row, Select } from '../../components/kit/controls/fields';
import { t } from '../../i18n';
import type { AskingPartProps } from './formPart';
import { MissingFile } from './MissingFile';
import { pickPdf } from './pickFiles';

const CLOUDS: [CloudService, string][] = [
  ['onedrive', 'OneDrive'],
  ['dropbox', 'Dropbox'],
];
const POSITIONS = optionsOf<'after' | 'before'>({
  after: t('après les pages imprimées'),
  before: t('avant les pages imprimées'),
});

/** What follows once the PDF is made. */
export function AfterFields({ profile, change, attempt, cloud }: AskingPartProps & Pick<PrintSettings, 'cloud'>) {
  const { after } = profile;
  const { merge } = after;
  const changeAfter = (changed: Partial<PrintProfile['after']>) => change({ after: { ...after, ...changed } });
  const setMerging = (isWanted: boolean) =>
    attempt(async () => {
      const path = isWanted && (await pickPdf(t('Document à fusionner')));
      if (path || !isWanted) changeAfter({ merge: path ? { path, position: 'after' } : null });
    });

  return (
    <>
      <Checkbox
        label={t('Ouvrir le PDF dans Ostrel PDF')}
        checked={after.open}
        onChange={open => changeAfter({ open })}
      />
      <Checkbox
        label={t('Préparer un e-mail avec le PDF joint (messagerie du poste)')}
        checked={after.email}
        onChange={email => changeAfter({ email })}
      />
      <Checkbox label={t('Fusionner avec un autre PDF')} checked={!!merge} onChange={setMerging} />
      {merge && (
        <div className="choice-details">
          <Row>
            <span className="profile-choice" title={merge.path}>
              {fileName(merge.path)}
            </span>
            <Select
              aria-label={t('Position')}
              value={merge.position}
              options={POSITIONS}
              onChange={position => changeAfter({ merge: { ...merge, position } })}
            />
          </Row>
          <MissingFile path={merge.path} />
        </div>
      )}
      <Row>
        <Select<PrintProfile['after']['cloud']>
          label={t('Copier dans')}
          value={after.cloud}
          options={[
            { value: 'none', label: t('Aucun dossier synchronisé') },
            ...CLOUDS.map(([value, name]) => ({
              value,
              label: cloud[value] ? name : name + t(' (non trouvé)'),
              disabled: !cloud[value] && after.cloud !== value,
            })),
          ]}
          onChange={cloud => changeAfter({ cloud })}
        />
        {after.cloud !== 'none' && (
          <input
            type="text"
            aria-label={t('Sous-dossier (facultatif)')}
            placeholder={t('Sous-dossier (facultatif)')}
            value={after.cloudFolder}
            onChange={({ target }) => changeAfter({ cloudFolder: target.value })}
          />
        )}
      </Row>
    </>
  );
}
