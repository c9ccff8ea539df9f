/*
 * Shows what opens above the page or reports on work: menus, dialogs, questions, page choices and
 * tracked actions. Each sample keeps in its state what is open, with null for nothing, and draws
 * the overlay only while that is set. Questions work otherwise: they are functions that return a
 * promise, so a click can await the answer and print it. The two delays needed to see progress
 * come from one pretended piece of work, started either from a dialog or directly through the
 * window of the application.
 */
import { type MouseEvent, useRef, useState } from 'react';
import type { PageChoice } from '../../src/core/pages/pageChoice';
import { COMMAND_IDS } from '../../src/renderer/commands';
import { Button } from '../../src/renderer/components/kit/controls/Button';
import { Checkbox, Field, Row } from '../../src/renderer/components/kit/controls/fields';
import { PageFields } from '../../src/renderer/components/kit/controls/PageFields';
import { ChoiceDialog } from '../../src/renderer/components/kit/dialogs/ChoiceDialog';
import { Dialog, type DialogProps } from '../../src/renderer/components/kit/dialogs/Dialog';
import { askConfirm, askText, showPrompt } from '../../src/renderer/components/kit/dialogs/prompts';
import { Section } from '../../src/renderer/components/kit/dialogs/Section';
import { TabList, TabPanels } from '../../src/renderer/components/kit/dialogs/Tabs';
import { useDialogWork, WorkFields } from '../../src/renderer/components/kit/dialogs/useDialogWork';
import { ScrollArrows } from '../../src/renderer/components/kit/lists/ScrollArrows';
import { useScrollArrows } from '../../src/renderer/components/kit/lists/useScrollArrows';
import { ContextMenu } from '../../src/renderer/components/kit/menus/Menu';
import { MenuButton } from '../../src/renderer/components/kit/menus/MenuButton';
import { PanelCloseContext, PanelTitle } from '../../src/renderer/components/kit/PanelTitle';
import { t } from '../../src/renderer/i18n';
import { setStatus } from '../../src/renderer/state/frame/status';
import type { ActionWindow } from '../../src/renderer/window/appWindow';
import { useAppWindow } from '../../src/renderer/window/hooks';
import { ExtractPages } from './ExtractPages';
import { help, label, Sample } from './Sample';

function SampleMenu() {
  // Says both whether the menu is open and where: the rectangle of the button at the click, or
  // null when closed. It is a snapshot, so it does not follow the button if the page scrolls.
  const [at, setAt] = useState<DOMRect | null>(null);
  const [grid, setGrid] = useState(true);
  const [chosen, setChosen] = useState('');
  // The rectangle is read at once, within the handler, because currentTarget is set only while the
  // event is being handled.
  const open = (click: MouseEvent) => setAt(click.currentTarget.getBoundingClientRect());
  return (
    <Row>
      <Button aria-haspopup="menu" onClick={open}>
        ContextMenu
      </Button>
      <output>{chosen}</output>
      {at && (
        <ContextMenu
          x={at.left}
          y={at.bottom + 2}
          onClose={() => setAt(null)}
          items={[
            { label: label('cut'), onClick: () => setChosen('cut') },
            { label: label('paste'), disabled: true, onClick: () => setChosen('paste') },
            { label: label('delete'), onClick: async () => setChosen(String(await askToDelete())) },
            null,
            { label: label('toggleGrid'), checked: grid, onClick: () => setGrid(!grid) },
            false,
            { label: help('newWindow'), onClick: () => setChosen('newWindow') },
          ]}
        />
      )}
    </Row>
  );
}

export function Menus() {
  // The hook watches the same element that holds the buttons, so this ref must stay on the
  // scrolling row and not on the frame around it. Nine commands are put there to make the row
  // long.
  const row = useRef<HTMLDivElement>(null);
  const { more, scroll } = useScrollArrows(row);
  return (
    <Sample names="ContextMenu, MenuButton, ScrollArrows, PanelTitle">
      <SampleMenu />
      <MenuButton label={t('Options')} items={[{ label: label('cut'), onClick() {} }]} />
      <PanelCloseContext value={() => {}}>
        <PanelTitle>{label('toggleBookmarks')}</PanelTitle>
      </PanelCloseContext>
      <div className="scroll-frame">
        <div ref={row} className="scroll-row">
          {COMMAND_IDS.slice(0, 9).map(id => (
            <Button key={id} kind="plain">
              {label(id)}
            </Button>
          ))}
        </div>
        <ScrollArrows more={more} scroll={scroll} />
      </div>
    </Sample>
  );
}

/**
 * Shared by the menu, the row of questions and the side buttons of the sample dialog, so one
 * question can be seen over each of them. The blank line in the message parts two paragraphs.
 */
const askToDelete = () =>
  askConfirm({
    title: label('delete'),
    message: `${help('delete')}\n\n${help('revertSaved')}`,
    confirm: label('delete'),
  });

/**
 * The promise takes whatever done is given: the id of the chosen entry, or null when the dialog is
 * closed without a choice.
 */
const askHow = () =>
  showPrompt<string | null>(done => (
    <ChoiceDialog
      title={label('open')}
      text={help('open')}
      choices={(['open', 'add', 'attachFile'] as const).map(id => [id, help(id)])}
      onChoose={done}
      onClose={() => done(null)}
    />
  ));

export function Dialogs() {
  // An object and not the bare size, because undefined is itself one of the sizes on show: { size:
  // undefined } is an open dialog of the default size, null is no dialog.
  const [open, setOpen] = useState<Pick<DialogProps, 'size'> | null>(null);
  // Undefined until a first answer, which JSON.stringify leaves as undefined, so nothing is
  // printed. A question closed without a choice prints null and can be told from that.
  const [answer, setAnswer] = useState<unknown>();
  return (
    <Sample names="Dialog, TabPanels, askConfirm, askText">
      <Row>
        {(['small', undefined, 'medium', 'large'] as const).map(size => (
          <Button key={size ?? ''} onClick={() => setOpen({ size })}>
            {size ?? 'Dialog'}
          </Button>
        ))}
      </Row>
      <Row>
        <Button onClick={async () => setAnswer(await askToDelete())}>askConfirm</Button>
        <Button
          onClick={async () =>
            setAnswer(await askText({ title: label('saveRevision'), label: t('Nom'), value: 'Version 2' }))
          }
        >
          askText
        </Button>
        <Button onClick={async () => setAnswer(await askHow())}>ChoiceDialog</Button>
        <output>{JSON.stringify(answer)}</output>
      </Row>
      {open && <SampleDialog {...open} onClose={() => setOpen(null)} />}
    </Sample>
  );
}

/**
 * Twelve pages for every page choice here. Of the two ranges below, "2-5, 8-" is open at its end,
 * while "10-14" goes past the last page.
 */
const OFFER = { pageCount: 12, current: 3, selected: [2, 5] };

export function Pages() {
  // One state for both dialogs, so they can never be open together.
  const [open, setOpen] = useState<'ExtractPages' | 'useDialogWork' | null>(null);
  const [pages, setPages] = useState<readonly number[]>();
  const close = () => setOpen(null);
  return (
    <Sample names="PageFields, Answer, useDialogWork">
      <div className="columns">
        <EveryPageChoice which="range" range="2-5, 8-" />
        <EveryPageChoice which="range" range="10-14" />
      </div>
      <Row>
        <Button onClick={() => setOpen('ExtractPages')}>ExtractPages</Button>
        <Button onClick={() => setOpen('useDialogWork')}>useDialogWork</Button>
        <output>{JSON.stringify(pages)}</output>
      </Row>
      {open === 'ExtractPages' && (
        <ExtractPages
          offer={OFFER}
          onExtract={pages => {
            // The answer of ExtractPages only calls onExtract, so closing is done here, after the
            // pages have been kept for the output.
            setPages(pages);
            close();
          }}
          onClose={close}
        />
      )}
      {open === 'useDialogWork' && <WorkDialog onClose={close} />}
    </Sample>
  );
}

/**
 * The properties serve only as the first state: the sample goes its own way afterwards, and a
 * later change of them would have no effect. The type argument admits bookmarks as a further
 * choice beside the usual ones.
 */
function EveryPageChoice(start: Pick<PageChoice, 'which' | 'range'>) {
  const [choice, setChoice] = useState<PageChoice<'bookmarks'>>({ ...start, parity: 'all' });
  return (
    <PageFields<'bookmarks'>
      label={t('Pages')}
      offer={OFFER}
      value={choice}
      onChange={change => setChoice({ ...choice, ...change })}
      choices={{ all: true, current: true, selected: true, range: true }}
      more={[{ value: 'bookmarks', label: label('toggleBookmarks') }]}
      parity
    />
  );
}

function WorkDialog({ onClose }: { onClose(): void }) {
  // The same work object goes to the dialog, to the fields and to the answer, so that all three
  // speak of one run. Giving each its own would leave the dialog unaware of what the answer has
  // started.
  const its = useDialogWork(label('runOcr'), onClose);
  const [name, setName] = useState('');
  // The refusal is a text while the name is empty and false once something is typed, so the answer
  // depends on the field at each drawing.
  const answer = {
    label: label('runOcr'),
    // Thirty steps of 100 ms: about three seconds, long enough to watch the dialog at work.
    give: () => its.start(app => work(app, 30)),
    refusal: !name && t('Saisissez votre nom.'),
  };
  return (
    <Dialog title={label('runOcr')} size="small" onClose={onClose} answer={answer} work={its}>
      <WorkFields work={its}>
        <Field label={t('Nom')}>
          <input value={name} onChange={({ target }) => setName(target.value)} />
        </Field>
      </WorkFields>
    </Dialog>
  );
}

function SampleDialog({ size, onClose }: Pick<DialogProps, 'size' | 'onClose'>) {
  const [tab, setTab] = useState<'watermark' | 'protect'>('watermark');
  const [alone, setAlone] = useState(true);
  // The inner dialog is drawn inside the outer one but has its own state, so closing it leaves the
  // outer one open with its tab and tick as they were.
  const [inner, setInner] = useState(false);
  // One of these opens a dialog drawn by this component, the other a question that brings its own,
  // so both ways of stacking can be tried.
  const aside = (
    <>
      <Button onClick={() => setInner(true)}>{label('searchablePdfSettings')}</Button>
      <Button onClick={askToDelete}>{label('delete')}</Button>
    </>
  );
  const watermark = (
    <>
      <p className="hint">{help('watermark')}</p>
      <Section icon="convert" title={label('exportText')}>
        <input aria-label={label('exportText')} defaultValue="CONFIDENTIEL" />
      </Section>
      <Section icon="pages" title={t('Pages')}>
        <Checkbox label={label('coverPage')} checked={alone} onChange={setAlone} />
      </Section>
    </>
  );

  return (
    <Dialog
      title={label('properties')}
      size={size}
      onClose={onClose}
      answer={{ label: label('applyRedactions'), give: onClose }}
      aside={aside}
    >
      <TabList
        current={tab}
        tabs={[
          ['watermark', label('watermark')],
          ['protect', label('protect')],
        ]}
        onChange={setTab}
      />
      <TabPanels
        current={tab}
        pages={[
          ['watermark', watermark],
          ['protect', <SampleMenu key="menu" />],
        ]}
      />
      {inner && (
        <Dialog title={label('viewAidsSettings')} size="small" onClose={() => setInner(false)}>
          <Field label={t('Nom')}>
            <input autoFocus />
          </Field>
        </Dialog>
      )}
    </Dialog>
  );
}

/**
 * Pretends to be long work: it reports its progress, waits, and leaves a message in the status bar
 * at the end. The total sets the length, so 120 steps take about twelve seconds.
 */
async function work(app: ActionWindow, total: number) {
  const step = app.track(label('runOcr'));
  for (let done = 0; done < total; done++) {
    // Reported before each step, as the number already done: for a total of 30 it runs from 0 to
    // 29, and 30 itself is never reported.
    step(done, total);
    // Waiting on a timer gives control back to the browser, which can then draw the progress and
    // take clicks between two steps.
    await new Promise(resolve => setTimeout(resolve, 100));
  }
  setStatus(app, help('runOcr'));
}

export function Actions() {
  const app = useAppWindow();
  // Rejects at once with a translated message, to show what run makes of an action that fails.
  const fail = () => Promise.reject(new Error(t('Ce fichier n’est pas un PDF, ou il est trop endommagé.')));
  return (
    <Sample names="run, progress">
      <Row>
        <Button icon="ocr" onClick={() => app.run(label('runOcr'), app => work(app, 120))}>
          {label('runOcr')}
        </Button>
        <Button icon="warning" onClick={() => app.run(label('extract'), fail)}>
          {label('extract')}
        </Button>
      </Row>
      <progress aria-label="progress" value={0.4} />
    </Sample>
  );
}
