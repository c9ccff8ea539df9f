import type { FontFact } from '../../../core/opening/docFacts';
import {
  type EngineFont,
  probeNames,
  type ScreenFont,
  sameFont,
  screenFont,
} from '../../../core/systemFonts/screenFont';
import { type EngineDocument, enginePage } from '../opening/engine';
import { OPS } from '../opening/engineLibrary';

/** By full name: whether the computer has such a font. */
const localFonts = new Map<string, Promise<boolean>>();

function loadsLocally(fullName: string): Promise<boolean> {
  const probe = async () =>
    new FontFace(`ostrel-sonde-${localFonts.size}`, `local(${JSON.stringify(fullName)})`).load();
  const answer = localFonts.get(fullName) ?? probe().then(Boolean, () => false);
  localFonts.set(fullName, answer);
  return answer;
}

/** What is shown for the fonts that a document does not carry, by their keys. One that no page uses is absent. */
export async function screenFonts(
  pdf: EngineDocument,
  fonts: readonly FontFact[],
  installedFamilies: readonly string[],
  keyOf: (font: FontFact) => string,
  signal?: AbortSignal,
): Promise<Map<string, ScreenFont>> {
  const installed = new Set(installedFamilies.map(family => family.toLowerCase()));
  const wanted = new Set(fonts.filter(font => !font.embedded));
  const shown = new Map<string, ScreenFont>();
  if (wanted.size === 0) return shown;

  for await (const engineFont of fontsInUse(pdf, signal)) {
    for (const font of wanted) {
      if (!sameFont(font.name, engineFont.name ?? '')) continue;
      wanted.delete(font);
      const local = await firstThatLoads(probeNames(engineFont).locals);
      const isInstalled = (family: string) => installed.has(family.toLowerCase());
      shown.set(
        keyOf(font),
        screenFont(engineFont, isInstalled, name => name === local),
      );
    }
    if (wanted.size === 0) break;
  }
  return shown;
}

async function firstThatLoads(fullNames: readonly string[]) {
  for (const name of fullNames) if (await loadsLocally(name)) return name;
  return undefined;
}

/** The fonts that pages use, each once, page after page. */
async function* fontsInUse(pdf: EngineDocument, signal?: AbortSignal): AsyncGenerator<EngineFont> {
  const seen = new Set<string>();
  for (let index = 0; index < pdf.numPages && !signal?.aborted; index++) {
    const page = await enginePage(pdf, index);
    const { fnArray, argsArray } = await page.getOperatorList();
    page.cleanup();
    for (const [at, operation] of fnArray.entries()) {
      const id: string | undefined = operation === OPS.setFont ? argsArray[at][0] : undefined;
      if (!id || seen.has(id)) continue;
      seen.add(id);
      // For a font that it can't read, the engine has a message.
      const font = await new Promise<EngineFont | string | null>(resolve => page.commonObjs.get(id, resolve));
      if (font && typeof font === 'object') yield font;
    }
  }
}
