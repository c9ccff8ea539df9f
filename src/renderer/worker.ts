// The script of all workers. `workers.ts` lists what they do.
import { setFontSource } from '../core/systemFonts/systemFonts';
import { answerPage, type Line, type LoadFunctions } from './pdf/workers/answerPage';
import { plugTextSources } from './text/plugTextSources';
import { WORKERS } from './workers';

const load: LoadFunctions = WORKERS[self.name as keyof typeof WORKERS];

plugTextSources();

if ('onconnect' in self) {
  // Many pages share it. Each may close before it ends, so it asks none of them for fonts.
  let loaded: ReturnType<LoadFunctions> | undefined;
  addEventListener('connect', event => {
    const [port] = (event as MessageEvent).ports;
    if (!port) return;
    answerPage(port as unknown as Line, page => (loaded ??= load(page)));
    port.start();
  });
} else {
  const ask = answerPage(self as unknown as Line, load);
  setFontSource(
    (...face) => ask('font', ...face),
    (...letters) => ask('letters', ...letters),
  );
}
