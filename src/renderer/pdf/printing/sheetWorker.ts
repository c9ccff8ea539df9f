// Keeps one built document, and lays it out for printing.
import { speakAs } from '../../../core/i18n';
import { createAnswerer, type Question } from '../../../shared/workerCalls';
import { plugFonts, takeReply } from '../workers/askPage';
import { drawerOf } from './drawUnread';
import { createSheetMaker, type OnFace, type SheetMaker, type Sheets } from './sheetMaker';
import type { ToSheetWorker } from './sheetsInWorker';

plugFonts();

let answer: (question: Question<SheetMaker>) => unknown;

addEventListener('message', ({ data }: MessageEvent<ToSheetWorker>) => {
  if (data.type === 'reply') return takeReply(data);
  if (data.type === 'ask') return void answer(data);
  speakAs(data.dictionary, data.locale);
  const onFace: OnFace = (done, total) => postMessage({ type: 'face', done, total });
  answer = createAnswerer(
    createSheetMaker(data.file, onFace, data.file.unread && drawerOf(data.file.unread)),
    reply => {
      const sheets = reply.value as Sheets | undefined;
      postMessage(reply, { transfer: sheets ? [sheets.bytes.buffer as ArrayBuffer] : [] });
    },
  );
});
