/*
 * Prints the manual to one PDF per language through a headless browser. Each language is laid out
 * twice: the first print shows where its sections begin, and the second puts those page numbers
 * into the contents. The languages share one browser, which is closed even when a print fails.
 */
import { mkdir, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { type Browser, chromium } from 'playwright-core';
import { type LanguageCode, LOCALES } from '../../src/core/i18n.ts';
import { readNamedDests } from '../../src/core/links/destinations.ts';
import { openPdf } from '../../src/core/pdf/openPdf.ts';
import { manualFile } from '../../src/main/manual/manualFile.ts';
import { findBrowser } from '../../src/main/shell/chromium/browser/findBrowser.ts';
import { manualPage } from './manualPage.ts';

/** Makes a PDF of the manual in each language, with the browser that also shows the program. */
export async function printManual(folder: string) {
  const browser = await chromium.launch({ executablePath: findBrowser(process.env) });
  try {
    await mkdir(folder, { recursive: true });
    const languages = Object.keys(LOCALES) as LanguageCode[];
    // Languages are printed side by side, each in a page of its own, so their contents can't mix.
    await Promise.all(
      languages.map(async language =>
        writeFile(join(folder, manualFile(language)), await printLanguage(browser, language)),
      ),
    );
  } finally {
    await browser.close();
  }
}

async function printLanguage(browser: Browser, language: LanguageCode) {
  const page = await browser.newPage();
  async function print(pageOf: ReadonlyMap<string, number>) {
    await page.setContent(manualPage(language, pageOf));
    return page.pdf({ preferCSSPageSize: true, printBackground: true, tagged: true, outline: true });
  }
  // Only a first print tells on which page each section begins.
  const sections = readNamedDests(await openPdf(await print(new Map())));
  // Page indexes count from 0 and printed numbers from 1: a section at index 4 is listed on page
  // 5.
  return print(new Map(sections.map(({ name, pageIndex }) => [name, pageIndex + 1])));
}
