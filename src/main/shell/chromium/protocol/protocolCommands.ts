type None = Record<string, never>;

/** Where a browser window stands. Only a normal window takes a place. */
export interface BrowserBounds {
  left: number;
  top: number;
  width: number;
  height: number;
  windowState: 'normal' | 'maximized' | 'minimized' | 'fullscreen';
}
export interface BrowserScreen {
  left: number;
  top: number;
  width: number;
  height: number;
  availLeft: number;
  availTop: number;
  availWidth: number;
  availHeight: number;
  devicePixelRatio: number;
  isPrimary: boolean;
}
export interface CallFrame {
  functionName: string;
  /** Lines and columns count from 0. */
  location: { scriptId: string; lineNumber: number; columnNumber?: number };
}
export interface Credentials {
  username: string;
  password: string;
}
export interface TraceEvent {
  args: { data?: { frames?: { frame: string; processId: number }[] } };
}

/** The commands of the protocol that the shell sends: what each takes and what it answers. */
export interface Commands {
  'Browser.close'(): None;
  'Browser.getHistogram'(of: { name: string }): {
    histogram: { count: number; buckets: { low: number; count: number }[] };
  };
  'Browser.getWindowBounds'(of: { windowId: number }): { bounds: BrowserBounds };
  'Browser.getWindowForTarget'(of: { targetId: string }): { windowId: number };
  'Browser.grantPermissions'(choice: { permissions: never[]; browserContextId: string }): None;
  'Browser.setDownloadBehavior'(choice: { behavior: 'deny'; browserContextId?: string }): None;
  'Browser.setPermission'(choice: { permission: { name: string }; setting: 'granted'; origin: string }): None;
  'Browser.setWindowBounds'(change: { windowId: number; bounds: Partial<BrowserBounds> }): None;
  'DOM.getFileInfo'(of: { objectId: string }): { path: string };
  'Debugger.enable'(): None;
  'Debugger.pause'(): None;
  'Debugger.resume'(): None;
  'Emulation.clearDeviceMetricsOverride'(): None;
  'Emulation.setDeviceMetricsOverride'(size: {
    width: number;
    height: number;
    deviceScaleFactor: 0;
    mobile: false;
    dontSetVisibleSize?: true;
  }): None;
  'Emulation.setDisplayFeaturesOverride'(screen: {
    features: { orientation: 'vertical'; offset: number; maskLength: number }[];
  }): None;
  'Emulation.clearDisplayFeaturesOverride'(): None;
  'Emulation.getScreenInfos'(): { screenInfos: BrowserScreen[] };
  'Emulation.setEmulatedMedia'(media: { media?: 'print'; features: { name: string; value: string }[] }): None;
  'Emulation.setScriptExecutionDisabled'(choice: { value: true }): None;
  'Fetch.continueRequest'(of: { requestId: string; url?: string }): None;
  'Fetch.continueWithAuth'(of: {
    requestId: string;
    authChallengeResponse: { response: 'CancelAuth' } | ({ response: 'ProvideCredentials' } & Credentials);
  }): None;
  'Fetch.enable'(choice: { handleAuthRequests: true }): None;
  'Fetch.failRequest'(of: { requestId: string; errorReason: 'Aborted' }): None;
  'IO.read'(of: { handle: string; size: number }): { data: string; eof: boolean };
  'Input.dispatchKeyEvent'(key: { type: 'rawKeyDown'; commands: string[] }): None;
  'Input.dispatchMouseEvent'(event: {
    type: 'mousePressed' | 'mouseReleased';
    x: number;
    y: number;
    button: 'right';
    clickCount: number;
  }): None;
  'Input.setIgnoreInputEvents'(choice: { ignore: boolean }): None;
  'PWA.changeAppUserSettings'(change: { manifestId: string; displayMode: 'standalone' }): None;
  'PWA.getOsAppState'(of: { manifestId: string }): { badgeCount: number };
  'PWA.install'(app: { manifestId: string; installUrlOrBundleUrl: string }): None;
  'PWA.openCurrentPageInApp'(app: { manifestId: string }): None;
  'PWA.launch'(app: { manifestId: string; url: string }): { targetId: string };
  'Page.addScriptToEvaluateOnNewDocument'(script: { source: string; worldName?: string; runImmediately?: true }): None;
  'Page.bringToFront'(): None;
  'Page.close'(): None;
  'Page.crash'(): None;
  'Page.createIsolatedWorld'(of: { frameId: string }): { executionContextId: number };
  'Page.enable'(): None;
  'Page.getLayoutMetrics'(): { cssContentSize: { width: number; height: number } };
  'Page.handleJavaScriptDialog'(answer: { accept: boolean }): None;
  'Page.navigate'(to: { url: string }): { errorText?: string; isDownload?: boolean };
  'Page.printToPDF'(how: {
    transferMode: 'ReturnAsStream';
    printBackground: true;
    scale: number;
    paperWidth: number;
    paperHeight: number;
    marginTop: number;
    marginBottom: number;
    marginLeft: number;
    marginRight: number;
  }): { stream: string };
  'Page.setDocumentContent'(content: { frameId: string; html: string }): None;
  'Runtime.addBinding'(binding: { name: string; executionContextName: string }): None;
  'Runtime.enable'(): None;
  'Runtime.getIsolateId'(): { id: string };
  'Runtime.evaluate'(script: {
    expression: string;
    userGesture?: boolean;
    awaitPromise?: boolean;
    contextId?: number;
    returnByValue?: true;
  }): {
    result: { value?: unknown; objectId?: string };
  };
  'Storage.setCookies'(change: {
    cookies: { name: string; value: string; url: string; httpOnly: true; sameSite: 'Strict'; expires: number }[];
  }): None;
  'SystemInfo.getInfo'(): {
    gpu: {
      devices: { vendorId: number; deviceId: number; driverVendor: string; driverVersion: string }[];
      auxAttributes?: { glRenderer?: string; glVersion?: string };
      featureStatus?: Record<string, string>;
    };
  };
  'Browser.getVersion'(): { product: string };
  'SystemInfo.getProcessInfo'(): { processInfo: { type: string; id: number; cpuTime: number }[] };
  'Target.attachToTarget'(target: { targetId: string; flatten: true }): { sessionId: string };
  'Target.closeTarget'(target: { targetId: string }): None;
  'Target.createBrowserContext'(): { browserContextId: string };
  'Target.createTarget'(target: { url: string; browserContextId: string; width: number; height: number }): {
    targetId: string;
  };
  'Target.disposeBrowserContext'(of: { browserContextId: string }): None;
  'Target.setAutoAttach'(choice: { autoAttach: true; waitForDebuggerOnStart: false; flatten: true }): None;
  'Target.setDiscoverTargets'(choice: { discover: true }): None;
  'Tracing.end'(): None;
  'Tracing.start'(choice: { transferMode: 'ReportEvents'; traceConfig: { includedCategories: string[] } }): None;
}

export interface Events {
  'Debugger.paused': { reason: string; callFrames: CallFrame[] };
  'Debugger.scriptParsed': { scriptId: string; url: string };
  'Fetch.authRequired': { requestId: string; authChallenge: { source?: 'Server' | 'Proxy'; origin: string } };
  'Fetch.requestPaused': { requestId: string; request: { url: string } };
  'Page.frameClearedScheduledNavigation': { frameId: string };
  'Page.frameNavigated': { frame: { id: string } };
  'Page.frameRequestedNavigation': { frameId: string; disposition: string };
  'Page.frameResized': None;
  'Page.frameStartedNavigating': { frameId: string };
  'Page.frameStartedLoading': { frameId: string };
  'Page.frameStoppedLoading': { frameId: string };
  'Page.javascriptDialogOpening': { type: string };
  'Page.loadEventFired': None;
  'Runtime.bindingCalled': { name: string; payload: string };
  'Target.attachedToTarget': { sessionId: string; targetInfo: { targetId: string; type: string } };
  'Target.targetCrashed': { targetId: string; status: string; errorCode: number };
  'Target.targetCreated': { targetInfo: { targetId: string; type: string; url: string } };
  'Target.targetDestroyed': { targetId: string };
  'Tracing.dataCollected': { value: TraceEvent[] };
  'Tracing.tracingComplete': None;
}
