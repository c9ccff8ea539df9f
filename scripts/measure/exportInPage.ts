// Exports in a page of a browser, as the program does.
import { chromium } from 'playwright-core';
import type { ExportFormat } from '../../test/exportPage/main';
import { servePage } from '../../test/servePage';
import { browserPath } from './files';

export interface ExportPage {
  address: string;
  /** Of the browser. */
  endpoint: string;
}

/**
 * One browser serves all exports. The page is described by two strings, so that other processes
 * can be given them as flags and connect by themselves.
 */
export async function startExportPage() {
  const served = await servePage('exportPage');
  const browser = await chromium.launchServer({ executablePath: browserPath() });
  // Builds it.
  await fetch(served.address);
  return {
    page: { address: served.address, endpoint: browser.wsEndpoint() },
    async stop() {
      await browser.close();
      await served.stop();
    },
  };
}

/** What takes longer fails. */
export async function exportInPage(file: string, format: ExportFormat, at: ExportPage, timeLimitMs: number) {
  const browser = await chromium.connect(at.endpoint);
  try {
    const page = await browser.newPage();
    await page.goto(at.address);
    await page.waitForFunction(() => window.exportFile);
    await page.setInputFiles('input', file);
    // Closing the connection makes the pending `evaluate` reject, which is how the limit takes
    // effect. Without `unref` the timer would keep a finished process alive until it fires. The
    // bytes come back as base64, since the answer of a page is serialized.
    setTimeout(() => browser.close(), timeLimitMs).unref();
    const { base64, ...times } = await page.evaluate(format => window.exportFile(format), format);
    return { bytes: Buffer.from(base64, 'base64'), ...times };
  } finally {
    await browser.close();
  }
}
