import './OptionsPage.css';
import { type ReactNode, use, useEffect, useRef } from 'react';
import { t } from '../../i18n';
import { onWindows } from '../../platform/onWindows';
import { backstage, type OptionsSection } from '../../state/frame/frame';
import { readStored, writeStored } from '../../state/storage/storage';
import { type OptionGroup, provided } from '../../window/feature';
import { useAppWindow, useSlice } from '../../window/hooks';
import { derive } from '../../window/slices';
import { useStored } from '../kit/controls/optionControls';
import { TabList } from '../kit/dialogs/Tabs';
import { DocumentOption } from './DocumentOption';
import { GraphicsOption, PresentationOption, RenderOption, UnitOption, ViewToolsOption } from './displayOptions';
import { EmailOptions } from './EmailOptions';
import { AutoSaveOption, FilesOption } from './fileOptions';
import { LanguageOption, MessagesOption, StartOption, ThemeOption } from './generalOptions';
import { IdentityOption } from './IdentityOption';
import { OfficeOptions } from './OfficeOptions';
import { OpenModeOption, OpenViewOption } from './openingOptions';
import { PrinterElsewhere, PrinterOption } from './PrinterOption';
import { PrintOption } from './PrintOption';

const OPTION_TABS = [
  ['general', t('Général')],
  ['display', t('Affichage')],
  ['files', t('Fichiers et enregistrement')],
  ['comments', t('Commentaires et formulaires')],
  ['protection', t('Signature et protection')],
  ['conversion', t('Conversion et OCR')],
  ['print', t('Impression et e-mail')],
] as const;

type OptionTab = (typeof OPTION_TABS)[number][0];

const TAB_OF: Readonly<Record<OptionsSection, OptionTab>> = {
  signatures: 'protection',
  forms: 'comments',
  spelling: 'comments',
};

const LAST_TAB = 'quorvin-pdf.options.onglet';

/** The groups of the features, loaded with the page: a tab of it shows all its groups at once. */
const broughtGroups = derive(
  ({ get }) => [get(provided).options],
  async options => {
    const groups = Object.entries(options).map(async ([id, load]) => {
      const Group = await load();
      return [id, <Group key={id} />] as const;
    });
    return Object.fromEntries(await Promise.all(groups)) as { [Id in OptionGroup]?: ReactNode };
  },
);

/** Each group reads its setting when it is shown, and stores each change at once. One without effect is not shown. */
export default function OptionsPage() {
  const { platform } = useAppWindow();
  const brought = use(useSlice(broughtGroups));
  const section = useSlice(backstage, ({ shown }) => shown?.section);
  const [tab, setTab] = useStored<OptionTab>(
    () => (section ? TAB_OF[section] : OPTION_TABS.find(([id]) => id === readStored(LAST_TAB))?.[0]) ?? 'general',
    id => writeStored(LAST_TAB, id),
  );
  const asked = useRef<HTMLDivElement>(null);
  // Newer browsers answer with a promise, which is no clean-up: leaving the page would end the whole interface.
  useEffect(() => void asked.current?.scrollIntoView(), []);
  const groups: Record<OptionTab, ReactNode> = {
    general: (
      <>
        <LanguageOption />
        {brought.author}
        <IdentityOption />
        <ThemeOption />
        <StartOption />
        <MessagesOption />
      </>
    ),
    display: (
      <>
        <OpenModeOption />
        <OpenViewOption />
        <PresentationOption />
        <ViewToolsOption />
        <RenderOption />
        <GraphicsOption />
        <UnitOption />
        {brought.accessibility}
      </>
    ),
    files: (
      <>
        <FilesOption />
        <DocumentOption />
        {platform.recovery && <AutoSaveOption />}
      </>
    ),
    comments: (
      <>
        {brought.comments}
        <div ref={section === 'spelling' ? asked : undefined}>{brought.spelling}</div>
        <div ref={section === 'forms' ? asked : undefined}>{brought.forms}</div>
        {brought.review}
      </>
    ),
    protection: (
      <>
        <div ref={section === 'signatures' ? asked : undefined}>{brought.signatures}</div>
        {brought.protection}
      </>
    ),
    conversion: (
      <>
        {brought.creation}
        <OfficeOptions />
        {brought.exports}
        {brought.ocr}
      </>
    ),
    print: (
      <>
        {platform.directPrint && <PrintOption />}
        {platform.printer ? <PrinterOption printer={platform.printer} /> : !onWindows && <PrinterElsewhere />}
        <EmailOptions />
      </>
    ),
  };
  return (
    <div className="home options-page">
      <h1>{t('Options')}</h1>
      <TabList label={t('Rubriques des options')} current={tab} tabs={OPTION_TABS} onChange={setTab} />
      <div key={tab} role="tabpanel">
        {groups[tab]}
      </div>
    </div>
  );
}
