// The window of the user's manual.
import type { Desktop } from '../../bridge/contract';
import { describeError } from '../../shared/describeError';
import { lang, t } from '../i18n';
import { applyTheme, loadTheme } from '../look/theme';
import { prepareEngine, startPdf } from '../pdf/opening/engine';
import { EventBus, FindState, PDFFindController, PDFViewer } from '../pdf/opening/viewerLibrary';
import { contentsList } from './contentsList';
import { followFindBar } from './findBar';
import { PlaceLinks } from './placeLinks';

const part = <Kind extends HTMLElement>(selector: string) => document.querySelector(selector) as Kind;

const container = part<HTMLDivElement>('#viewer');
const eventBus = new EventBus();
const links = new PlaceLinks({ eventBus });
type Options = ConstructorParameters<typeof PDFViewer>[0];
/** Its own texts are English, and replace ours. */
const noTexts = { pause() {}, resume() {} } as unknown as Options['l10n'];
const viewer = new PDFViewer({
  container,
  eventBus,
  linkService: links,
  findController: new PDFFindController({ eventBus, linkService: links }),
  l10n: noTexts,
  annotationEditorMode: -1,
  enableAutoLinking: false,
});
links.setViewer(viewer);

const fitPages = () => {
  viewer.currentScaleValue = 'auto';
};

async function show(desktop: Desktop) {
  const { pdf: bytes, topic } = await desktop.readManual();
  const { pdf } = await startPdf(bytes);
  const laidOut = new Promise(resolve => eventBus.on('pagesinit', resolve, { once: true }));
  links.setDocument(pdf);
  viewer.setDocument(pdf);
  await laidOut;
  fitPages();
  if (topic) await links.goToDestination(topic);
  desktop.onManualTopic(next => {
    if (next) void links.goToDestination(next);
    else viewer.currentPageNumber = 1;
  });
  for (let index = 0; index < pdf.numPages; index++)
    viewer.getPageView(index).div.ariaLabel = t('Page {number}', { number: index + 1 });
  part('#contents').append(contentsList(await pdf.getOutline(), links));
}

interface Found {
  /** Only at the beginning and the end of a search. */
  state?: number;
  matchesCount: { current: number; total: number };
}

function followSearch() {
  const findBar = followFindBar(
    ({ text, forward, again }) =>
      text
        ? eventBus.dispatch('find', {
            type: again ? 'again' : '',
            query: text,
            findPrevious: !forward,
            highlightAll: true,
          })
        : eventBus.dispatch('findbarclose', {}),
    () => container.focus(),
  );
  const tell = ({ state, matchesCount }: Found) => {
    if (state !== FindState.PENDING) findBar.show(matchesCount.current, matchesCount.total);
  };
  eventBus.on('updatefindmatchescount', tell);
  eventBus.on('updatefindcontrolstate', tell);
  return findBar;
}

function followKeys(findBar: ReturnType<typeof followSearch>, close: () => void) {
  const zoomIn = () => viewer.increaseScale();
  const actions = new Map([
    ['Ctrl+f', findBar.open],
    ['Ctrl++', zoomIn],
    ['Ctrl+=', zoomIn],
    ['Ctrl+-', () => viewer.decreaseScale()],
    ['Ctrl+0', fitPages],
    ['Alt+arrowleft', links.goBack],
    ['Alt+arrowright', links.goForward],
    ['Ctrl+w', close],
    ['escape', () => (findBar.isOpen() ? findBar.close() : close())],
  ]);
  addEventListener('keydown', press => {
    const { ctrlKey, altKey, key } = press;
    const act = actions.get(`${ctrlKey ? 'Ctrl+' : ''}${altKey ? 'Alt+' : ''}${key.toLowerCase()}`);
    if (!act || press.isComposing) return;
    press.preventDefault();
    act();
  });
  container.addEventListener('wheel', ({ ctrlKey, deltaY, clientX, clientY }) => {
    if (ctrlKey) viewer.updateScale({ steps: -Math.sign(deltaY), drawingDelay: 400, origin: [clientX, clientY] });
  });
}

/** The viewer itself goes to places of the manual. All else opens outside, or not at all. */
function followWebLinks(desktop: Desktop) {
  function follow(click: MouseEvent) {
    const link = (click.target as Element).closest('a');
    if (!link) return;
    click.preventDefault();
    // An address that nothing opens is no reason to bother the reader.
    if (click.type === 'click' && link.origin !== location.origin) desktop.openExternal(link.href).catch(() => {});
  }
  addEventListener('click', follow);
  addEventListener('auxclick', follow);
}

const { desktop } = window;
document.documentElement.lang = lang;
applyTheme(loadTheme());
part('.title-bar span').textContent = t('Ostrel PDF — Manuel d’utilisation');
if (desktop) {
  void prepareEngine();
  followKeys(followSearch(), desktop.closeManual);
  followWebLinks(desktop);
  container.tabIndex = 0;
  container.focus();
  show(desktop).catch(error => {
    part('#trouble').textContent = t('Le fichier du manuel est illisible. Réinstallez Ostrel PDF pour le retrouver.');
    desktop.logError({ source: t('Manuel d’utilisation'), ...describeError(error) });
  });
}
