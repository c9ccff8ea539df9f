import { lazy, Suspense, useEffect, useSyncExternalStore } from 'react';
import {
  AUTO_LANGUAGE,
  DEFAULT_LANGUAGE,
  ocrCodes,
  ocrLanguageLabel,
} from '../../../../core/ocr/languages/ocrLanguages';
import type { OcrLanguage } from '../../../../core/ocr/ocrChoice';
import { t } from '../../../i18n';
import { availableOcrLanguages, onOcrLanguagesChange, refreshOcrLanguages } from '../../../pdf/ocr/languages';
import { Select } from '../controls/fields';
import { showPrompt } from '../dialogs/prompts';

const MultipleLanguagesDialog = lazy(async () => ({
  default: (await import('./MultipleLanguagesDialog')).MultipleLanguagesDialog,
}));

const FIRST: readonly OcrLanguage[] = ['fra', 'eng', 'fra+eng', AUTO_LANGUAGE];

const MULTIPLE = '__plusieurs';

/** The codes of the languages, while they change. */
export const useOcrLanguages = () => useSyncExternalStore(onOcrLanguagesChange, availableOcrLanguages);

const ocrLanguageChoices = (available: readonly string[], current: OcrLanguage): OcrLanguage[] => [
  ...new Set([...FIRST, ...available, current]),
];

interface OcrLanguageSelectProps {
  value: OcrLanguage;
  onChange(language: OcrLanguage): void;
  /** For one without a caption. */
  label?: string;
  disabled?: boolean;
}

/** Wherever a language for text recognition is chosen. */
export function OcrLanguageSelect({ value, onChange, label, disabled }: OcrLanguageSelectProps) {
  const available = useOcrLanguages();
  // Another tab may have added one.
  useEffect(() => void refreshOcrLanguages(), []);
  const languages = ocrLanguageChoices(available, value).map(value => ({ value, label: ocrLanguageLabel(value) }));

  async function chooseSeveral() {
    const codes = ocrCodes(value);
    const chosen = await askLanguages(available, codes.length ? codes : [DEFAULT_LANGUAGE]);
    if (chosen) onChange(chosen.join('+'));
  }

  return (
    <Select
      aria-label={label}
      disabled={disabled}
      value={value}
      options={[...languages, { value: MULTIPLE, label: t('Plusieurs langues…') }]}
      onChange={value => (value === MULTIPLE ? void chooseSeveral() : onChange(value))}
    />
  );
}

/** Above the whole window: the list may stand in the ribbon. */
const askLanguages = (available: readonly string[], initial: readonly string[]) =>
  showPrompt<readonly string[] | null>(done => (
    <Suspense>
      <MultipleLanguagesDialog available={available} initial={initial} onClose={() => done(null)} onDone={done} />
    </Suspense>
  ));
