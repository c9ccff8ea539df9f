import { setTimeout as delay } from 'node:timers/promises';
import { PX_PER_INCH, printableSize, SPARE } from '../../../../core/creation/webSheet';
import { fileName } from '../../../../shared/fileName';
import { joinBytes } from '../../../../shared/joinBytes';
import { pathOfAddress } from '../../../../shared/serverOf';
import { allOff } from '../../../../shared/signal';
import { unreadable } from '../../../files/readPdf';
import { t } from '../../../i18n';
import { failureText } from '../../../net/failureText';
import { codedError } from '../../../saving/writeError';
import type { PrintedWebPage, Shell, Size, WebPage } from '../../shell';
import { type Session, TargetGone } from '../protocol/protocol';
import { nothing, type PrintBrowser } from './printBrowser';

/** The browser may still be busy with the page. */
export class PageHangs extends Error {}

type Layout = Parameters<Shell['printWebPage']>[1];

const MOST_LINKS = 500;
/** The browser takes no command above 100 MB, and would end. */
const LONGEST_TEXT = 90_000_000;
/** In CSS pixels: what the page is loaded for. */
const WINDOW = { width: 1100, height: 1400 };
/** How long the last pictures may take. */
const PICTURES_MS = 10_000;
/** In bytes. */
const PIECE = 1 << 20;

/** Prints the page in a context of its own, which ends with it. */
export async function printPage({ line, allow }: PrintBrowser, page: WebPage, layout: Layout): Promise<PrintedWebPage> {
  const { browserContextId } = await line.send('Target.createBrowserContext');
  let stopWatching = () => {};
  try {
    line.tell('Browser.setDownloadBehavior', { behavior: 'deny', browserContextId });
    line.tell('Browser.grantPermissions', { permissions: [], browserContextId });
    const { targetId } = await line.send('Target.createTarget', {
      url: 'about:blank',
      browserContextId,
      ...WINDOW,
    });
    const { sessionId } = await line.send('Target.attachToTarget', { targetId, flatten: true });
    const session = line.connection.session(sessionId);
    const ended = new Promise<never>((_, reject) => {
      const giveUp = () => reject(page.signal?.reason);
      page.signal?.addEventListener('abort', giveUp);
      stopWatching = allOff(
        () => page.signal?.removeEventListener('abort', giveUp),
        line.on('Target.targetCrashed', crashed => {
          if (crashed.targetId === targetId) reject(pageStopped());
        }),
      );
    });

    // Listeners don't hear of an abort that has come while the page was opening.
    page.signal?.throwIfAborted();
    if ('address' in page) allow(page);
    await inTime(page.limitMs, load(session, targetId, page), ended);
    return await inTime(page.limitMs, print(session, targetId, layout), ended);
  } catch (failure) {
    throw failure instanceof TargetGone ? pageStopped(failure) : failure;
  } finally {
    stopWatching();
    allow(nothing);
    line.tell('Target.disposeBrowserContext', { browserContextId });
  }
}

const pageStopped = (cause?: Error) => new Error(t('La page web s’est arrêtée pendant sa conversion.'), { cause });

async function inTime<Result>(limitMs: number, ...works: Promise<Result>[]) {
  const timer = new AbortController();
  const late = delay(limitMs, undefined, { signal: timer.signal }).then(() => {
    throw new PageHangs(t('La page met trop de temps à se charger (60 s).'));
  });
  try {
    return await Promise.race([...works, late]);
  } finally {
    timer.abort();
  }
}

async function load(session: Session, frameId: string, page: WebPage) {
  session.on('Page.javascriptDialogOpening', ({ type }) =>
    session.tell('Page.handleJavaScriptDialog', { accept: type === 'alert' || type === 'beforeunload' }),
  );
  // Nobody would see the page's print dialog, nor could close it.
  session.tell('Page.addScriptToEvaluateOnNewDocument', { source: 'window.print = () => {}' });
  let isLoading = false;
  let loads = 0;
  session.on('Page.frameStartedLoading', started => {
    if (started.frameId !== frameId) return;
    isLoading = true;
    loads++;
  });
  session.on('Page.frameStoppedLoading', stopped => {
    if (stopped.frameId === frameId) isLoading = false;
  });
  await session.send('Page.enable');
  if ('html' in page) await showText(session, frameId, page.html);
  else await navigate(session, page);

  // Many pages lead on to another one by themselves. One that is stopped has no load event.
  for (let seen = -1; seen !== loads; ) {
    while (isLoading) await session.next('Page.frameStoppedLoading');
    seen = loads;
    await delay(page.waitMs);
  }
  if ('address' in page) await evaluateApart(session, frameId, LOAD_PICTURES).catch(() => {});
}

/** Many pages load a picture only when the reader comes near it. */
const LOAD_PICTURES = `{
  const late = Array.from(document.images).filter(picture => picture.loading === 'lazy' || !picture.complete);
  for (const picture of late) picture.loading = 'eager';
  const loaded = Promise.allSettled(late.map(picture => picture.decode()));
  Promise.race([loaded, new Promise(end => setTimeout(end, ${PICTURES_MS}))]).then(() => {});
}`;

async function showText(session: Session, frameId: string, html: string) {
  if (html.length > LONGEST_TEXT) {
    throw new Error(t('Ce contenu est trop volumineux pour être converti (90 Mo au plus).'));
  }
  await session.send('Emulation.setScriptExecutionDisabled', { value: true });
  const loaded = session.next('Page.loadEventFired');
  await Promise.all([loaded, session.send('Page.setDocumentContent', { frameId, html })]);
}

async function navigate(session: Session, { address, findHost }: Extract<WebPage, { address: string }>) {
  const { errorText, isDownload } = await session.send('Page.navigate', { url: address });
  // Given up: there was nothing to show, or it led to where a page of the web has no business.
  if (isDownload || errorText === 'net::ERR_ABORTED' || errorText === 'net::ERR_UNSAFE_REDIRECT') throw noPage();
  if (!errorText) return;
  const { protocol, host, hostname } = new URL(address);
  if (protocol === 'file:')
    throw new Error(unreadable(fileName(pathOfAddress(address)), FILE_CODES[errorText] ?? errorText));
  const fail = (cause: unknown) => {
    throw new Error(failureText(host, cause));
  };
  // Whoever finds the hosts in its place knows more than the browser.
  if (errorText.includes('SOCKS')) await findHost(hostname).catch(fail);
  fail(codedError(errorText, errorText));
}

const FILE_CODES: Readonly<Record<string, string>> = {
  'net::ERR_FILE_NOT_FOUND': 'ENOENT',
  'net::ERR_ACCESS_DENIED': 'EACCES',
};

const noPage = () => new Error(t('Cette adresse ne mène à aucune page web.'));

async function print(session: Session, frameId: string, layout: Layout): Promise<PrintedWebPage> {
  const { title, links, type } = await readFacts(session, frameId).catch(() => NO_FACTS);
  if (type === 'application/pdf') throw noPage();
  const { width, height, scale, margins } = await fit(session, layout);
  const { stream } = await session.send('Page.printToPDF', {
    transferMode: 'ReturnAsStream',
    printBackground: true,
    scale,
    // A sheet that lies on its side is told by its size alone.
    paperWidth: width,
    paperHeight: height,
    marginTop: margins.top,
    marginBottom: margins.bottom,
    marginLeft: margins.left,
    marginRight: margins.right,
  });
  return { pdf: await readStream(session, stream), title: title.trim(), links };
}

/**
 * The page is measured on a window as large as the sheet, for which it will be laid out anew: what flows fits, and keeps
 * its size. What doesn't gets a larger one, as much as it will be shrunk, and other lines make another height.
 */
async function fit(session: Session, layout: Layout) {
  const open = layout(null);
  const { width, height } = printableSize(open);
  // What fills its window has the room that a single page wants to spare.
  const window = { width, height: height - SPARE * PX_PER_INCH };
  try {
    await session.send('Emulation.setEmulatedMedia', { media: 'print', features: [] });
    const content = await measure(session, window);
    const sheet = layout(content);
    if (sheet.scale === 1) return sheet;
    const shrunk = { width: content.width, height: (window.height * content.width) / window.width };
    return layout({ ...shrunk, height: (await measure(session, shrunk)).height });
  } catch {
    return open;
  }
}

async function measure(session: Session, { width, height }: Size): Promise<Size> {
  const window = { width: Math.round(width), height: Math.round(height), deviceScaleFactor: 0, mobile: false } as const;
  await session.send('Emulation.setDeviceMetricsOverride', window);
  return (await session.send('Page.getLayoutMetrics')).cssContentSize;
}

const NO_FACTS = { title: '', type: '', links: [] as string[] };

const readFacts = async (session: Session, frameId: string) =>
  ((await evaluateApart(session, frameId, FACTS)) ?? NO_FACTS) as typeof NO_FACTS;

/** In a world of its own, where no script of the page can change what is found. */
async function evaluateApart(session: Session, frameId: string, expression: string) {
  const { executionContextId: contextId } = await session.send('Page.createIsolatedWorld', { frameId });
  const ask = { expression, contextId, returnByValue: true, awaitPromise: true } as const;
  return (await session.send('Runtime.evaluate', ask)).result.value;
}

const FACTS = `({
  title: document.title,
  type: document.contentType,
  links: Array.from(document.querySelectorAll('a[href], area[href]'), link => link.href)
    .filter(address => typeof address === 'string').slice(0, ${MOST_LINKS}),
})`;

async function readStream(session: Session, handle: string) {
  const pieces: Uint8Array[] = [];
  for (let atEnd = false; !atEnd; ) {
    const { data, eof } = await session.send('IO.read', { handle, size: PIECE });
    pieces.push(Buffer.from(data, 'base64'));
    atEnd = eof;
  }
  return joinBytes(pieces);
}
