import type { Session } from '../protocol/protocol';

/**
 * Every page prevents being left, so the browser asks before it goes. The shell answers at once, and the question
 * tells it what was wanted: a load of its own goes on, a page that wants to go elsewhere stays, and when no address
 * was named, the user wants the window closed.
 */
export function answerLeaving(
  session: Session,
  frameId: string,
  { isLoading, onCloseAsked }: { isLoading(): boolean; onCloseAsked(): void },
) {
  let goesElsewhere = false;
  const set = (goes: boolean) => (event: { frameId: string; disposition?: string }) => {
    const newWindow = event.disposition && event.disposition !== 'currentTab';
    if (event.frameId === frameId && !newWindow) goesElsewhere = goes;
  };
  session.on('Page.frameRequestedNavigation', set(true));
  session.on('Page.frameStartedNavigating', set(true));
  session.on('Page.frameClearedScheduledNavigation', set(false));
  session.on('Page.frameStoppedLoading', set(false));

  session.on('Page.javascriptDialogOpening', ({ type }) => {
    if (type !== 'beforeunload') return;
    session.tell('Page.handleJavaScriptDialog', { accept: goesElsewhere && isLoading() });
    if (!goesElsewhere) onCloseAsked();
    goesElsewhere = false;
  });
}
