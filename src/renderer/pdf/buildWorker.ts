// The worker of one build.
import { buildPdfDetailed } from '../../core/build/buildPdf';
import { fill, setCoreTranslator } from '../../core/i18n';
import { PasswordError } from '../../core/protection/passwordError';
import { pictures, plugFonts, takeReply } from './askPage';
import type { FromBuilder, ToBuilder } from './buildMessages';
import { takePiece } from './filePieces';

const files = new Map<string, Uint8Array>();

plugFonts();

const answer = (message: FromBuilder, transfer: Transferable[] = []) => postMessage(message, { transfer });

addEventListener('message', async ({ data }: MessageEvent<ToBuilder>) => {
  try {
    if (data.type === 'piece') return takePiece(files, data);
    if (data.type === 'reply') return takeReply(data);
    setCoreTranslator(
      (text, values) => fill(data.dictionary.get(text) ?? text, values),
      () => data.locale,
    );
    const onStep = (text: string) => answer({ type: 'step', text });
    const result = await buildPdfDetailed(files, data.pages, { ...data.options, onStep, pictures });
    answer({ type: 'built', result }, [result.bytes.buffer as ArrayBuffer]);
  } catch (error) {
    const lockedSourceId = error instanceof PasswordError ? error.sourceId : undefined;
    answer({ type: 'failed', error: error instanceof Error ? error : new Error(String(error)), lockedSourceId });
  }
});
