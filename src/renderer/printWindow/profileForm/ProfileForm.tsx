import './ProfileForm.css';
import { useLayoutEffect, useRef, useState } from 'react';
import type { PrintSettings } from '../../../bridge/printWindow';
import type { PrintProfile } from '../../../core/printProfiles/printProfile';
import { Trouble } from '../../components/kit/controls/fields';
import { TabList, TabPanels } from '../../components/kit/dialogs/Tabs';
import { useAttempt } from '../../components/kit/dialogs/useAttempt';
import { t } from '../../i18n';
import { AutomationTab } from './AutomationTab';
import { GeneralTab } from './GeneralTab';
import { InfoTab } from './InfoTab';
import { LayoutTab } from './LayoutTab';
import { SecurityTab } from './SecurityTab';

interface ProfileFormProps {
  value: PrintProfile;
  /** Gets the whole profile after each change. */
  onChange(profile: PrintProfile): void;
  settings: PrintSettings;
  /** What is set counts for one print, and need not be stored. */
  forPrint?: boolean;
}

const TABS = [
  ['general', t('Général')],
  ['security', t('Sécurité')],
  ['layout', t('Mise en page')],
  ['info', t('Propriétés')],
  ['automation', t('Automatisation')],
] as const;
type Tab = (typeof TABS)[number][0];

/** Edits what a profile does to a print. */
export function ProfileForm({ value, onChange, settings, forPrint = false }: ProfileFormProps) {
  const [tab, setTab] = useState<Tab>('general');
  const { trouble, attempt } = useAttempt();
  // A picture may be read while the user goes on with another field.
  const latest = useRef({ value, onChange });
  useLayoutEffect(() => {
    latest.current = { value, onChange };
  });
  const change = (changed: Partial<PrintProfile>) => latest.current.onChange({ ...latest.current.value, ...changed });

  const part = { profile: value, change, attempt };
  const panels = {
    general: () => <GeneralTab {...part} />,
    security: () => <SecurityTab {...part} passwordsStored={settings.passwordsStored} forPrint={forPrint} />,
    layout: () => <LayoutTab {...part} />,
    info: () => <InfoTab {...part} />,
    automation: () => <AutomationTab {...part} settings={settings} />,
  };
  return (
    <>
      <TabList label={t('Réglages du profil')} current={tab} tabs={TABS} onChange={tab => attempt(() => setTab(tab))} />
      <TabPanels current={tab} pages={[[tab, panels[tab]()]]} />
      <div className="profile-trouble">
        <Trouble>{trouble}</Trouble>
      </div>
    </>
  );
}
