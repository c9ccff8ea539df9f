import './PropertiesDialog.css';
import { type ReactNode, useEffect, useEffectEvent, useState } from 'react';
import { customRecord, listCustom, wronglyNamed } from '../../../core/document/customProperties';
import type { DocumentInfo } from '../../../core/document/extras';
import type { FontFact } from '../../../core/opening/docFacts';
import type { ScreenFont } from '../../../core/systemFonts/screenFont';
import { compact } from '../../../shared/compact';
import { t } from '../../i18n';
import { Dialog } from '../kit/dialogs/Dialog';
import { FactsLoader } from '../kit/dialogs/FactsLoader';
import { TabList, TabPanels } from '../kit/dialogs/Tabs';
import { AdvancedTab } from './AdvancedTab';
import { CustomTab } from './CustomTab';
import { DescriptionTab } from './DescriptionTab';
import type { DocumentFacts } from './documentFacts';
import { FontsTab } from './FontsTab';
import { InitialViewTab } from './InitialViewTab';

/**
 * The first of each pair is the tab's id: it types the `tab` state and must match the ids given to
 * `TabPanels`.
 */
const TABS = [
  ['description', t('Description')],
  ['view', t('Vue initiale')],
  ['fonts', t('Polices')],
  ['custom', t('Personnalisé')],
  ['advanced', t('Avancé')],
] as const;

interface PropertiesDialogProps {
  firstTab?: 'description' | 'custom';
  value: DocumentInfo;
  /** For a document without a file of its own. */
  fileName: string;
  pageCount: number;
  /** Why nothing can be changed. */
  refusal: string | null;
  loadFacts(): Promise<DocumentFacts | null>;
  /** What stands in on the screen for fonts that are not embedded, by their `fontFactKey`. */
  loadScreenFonts(fonts: readonly FontFact[], signal: AbortSignal): Promise<ReadonlyMap<string, ScreenFont>>;
  /** What the file's protection allows. */
  protection?: ReactNode;
  onApply(info: DocumentInfo): void;
  onClose(): void;
}

export function PropertiesDialog(props: PropertiesDialogProps) {
  const {
    firstTab = 'description',
    value,
    fileName,
    pageCount,
    refusal,
    loadFacts,
    loadScreenFonts,
    protection,
    onApply,
    onClose,
  } = props;
  const [tab, setTab] = useState<(typeof TABS)[number][0]>(firstTab);
  // `value` counts for the first render alone; a later one does not replace the draft. `stays`
  // compares the two by identity, so a text changed and then typed back still keeps the dialog
  // open on a click beside it.
  const [info, setInfo] = useState(value);
  // Computed once and kept, as `stays` compares `custom` with this very array: a list made anew at
  // each render would always look changed.
  const [firstCustom] = useState(() => listCustom(value.custom));
  const [custom, setCustom] = useState(firstCustom);
  const [facts, setFacts] = useState<DocumentFacts | null>(null);
  // Set when loading ends, well or badly. It tells the two meanings of missing facts apart: the
  // fonts tab gets undefined before that and null after it.
  const [isRead, setRead] = useState(false);
  // Not reset when another tab is shown, so leaving the fonts tab neither stops the reading nor
  // starts it again.
  const [fontsSeen, setFontsSeen] = useState(false);
  const screenFonts = useScreenFonts(fontsSeen ? facts?.fonts : undefined, loadScreenFonts);
  const change = (changed: Partial<DocumentInfo>) => setInfo({ ...info, ...changed });

  function show(next: typeof tab) {
    setTab(next);
    if (next === 'fonts') setFontsSeen(true);
  }
  // The names are checked before anything is handed over: on a clash the dialog stays open with
  // its draft and shows the custom tab.
  function apply() {
    // This tab says what is wrong.
    if (wronglyNamed(custom)) return show('custom');
    // `info.custom` is still what the dialog was opened with, so the record made from the drafted
    // list has to come after the spread.
    onApply(compact({ ...info, custom: customRecord(custom) }));
    onClose();
  }

  return (
    <Dialog
      title={t('Propriétés du document')}
      size="medium"
      className="document-properties"
      onClose={onClose}
      stays={info !== value || custom !== firstCustom}
      answer={{ label: t('Appliquer'), give: apply, never: refusal }}
    >
      <FactsLoader load={() => loadFacts().finally(() => setRead(true))} onFacts={setFacts} />
      <TabList current={tab} tabs={TABS} onChange={show} />
      <fieldset className="unframed" disabled={!!refusal}>
        <TabPanels
          current={tab}
          pages={[
            [
              'description',
              <DescriptionTab key="description" {...{ info, facts, fileName, pageCount }} onChange={change} />,
            ],
            ['view', <InitialViewTab key="view" info={info} setInfo={setInfo} pageCount={pageCount} />],
            [
              'fonts',
              <FontsTab key="fonts" fonts={facts?.fonts ?? (isRead ? null : undefined)} screenFonts={screenFonts} />,
            ],
            ['custom', <CustomTab key="custom" properties={custom} onChange={setCustom} />],
            [
              'advanced',
              <AdvancedTab key="advanced" info={info} onChange={change}>
                {protection}
              </AdvancedTab>,
            ],
          ]}
        />
      </fieldset>
    </Dialog>
  );
}

/** Undefined until they are read, null when they can't be. They are asked for once: it takes a look at every page. */
function useScreenFonts(fonts: readonly FontFact[] | undefined, load: PropertiesDialogProps['loadScreenFonts']) {
  const [shown, setShown] = useState<ReadonlyMap<string, ScreenFont> | null>();
  // The caller passes a new function at each render. As a dependency of the effect it would abort
  // and restart the reading every time; an effect event calls the latest one without being a
  // dependency.
  const read = useEffectEvent(load);
  useEffect(() => {
    // With no list yet, or with embedded fonts alone, nothing is read and the result stays
    // undefined. The table does not need it then, as it answers for embedded fonts without it.
    if (!fonts?.some(({ embedded }) => !embedded)) return;
    // Aborted when the list changes or the dialog goes. Both outcomes check the signal as well,
    // since a promise already under way can still settle and would put a stale result in place.
    const closed = new AbortController();
    const { signal } = closed;
    read(fonts, signal).then(
      found => signal.aborted || setShown(found),
      () => signal.aborted || setShown(null),
    );
    return () => closed.abort();
  }, [fonts]);
  return shown;
}
