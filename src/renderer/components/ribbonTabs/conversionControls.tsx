import { useEffect } from 'react';
import type { CommandId } from '../../commands';
import { t } from '../../i18n';
import { ocrLanguage } from '../../state/ocr/ocr';
import { useAppWindow, useSlice } from '../../window/hooks';
import { OcrLanguageSelect } from '../kit/ocrLanguages/OcrLanguageSelect';
import { CommandItem, Menu, useInputs } from './controls';
import { ListField } from './formatControls';

// biome-ignore format: a list
const OTHER_FORMATS: readonly CommandId[] = [
  'exportXps', 'exportWordForm', 'exportWordPerfect', 'exportRtf', 'exportMrc', 'exportGray', 'searchablePdf',
  'exportText', 'exportImages',
];

export const otherMenu = (
  <Menu icon="more" label={t('Autre')} title={t('Autres formats de conversion')}>
    {OTHER_FORMATS.map(id => (
      <CommandItem key={id} command={id} icon={id} />
    ))}
  </Menu>
);

const optionsOfNamed = (list: readonly { id: string; name: string }[] = []) =>
  list.map(({ id, name }) => ({ value: id, label: name }));

export function ProfileField() {
  const inputs = useInputs();
  const { creationProfileId = '', creationProfiles, setCreationProfileId } = inputs;
  // biome-ignore lint/correctness/useExhaustiveDependencies: it stays the same
  useEffect(() => inputs.followCreationProfiles?.(), []);
  return (
    <ListField
      caption={t('Profil')}
      title={t(
        'Profil appliqué aux PDF créés pendant cette session (le profil par défaut se règle dans Fichier › Options › Conversion et OCR)',
      )}
      value={creationProfileId}
      options={optionsOfNamed(creationProfiles)}
      onChange={id => setCreationProfileId?.(id)}
    />
  );
}

export function OcrLanguageField() {
  const app = useAppWindow();
  const { language } = useSlice(ocrLanguage);
  return (
    <div className="ribbon-field" title={t('Langue des documents à reconnaître')}>
      <span>{t('Langue')}</span>
      <OcrLanguageSelect
        label={t('Langue')}
        value={language}
        onChange={language => app.set(ocrLanguage, { language })}
      />
    </div>
  );
}
