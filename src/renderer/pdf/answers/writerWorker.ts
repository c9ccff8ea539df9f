// Writes answers for their pictures on the screen.
import { answersAlone } from '../../../core/forms/answers/answersAlone';
import { plugFonts, takeReply } from '../askPage';
import { createAnswerer } from '../workerCalls';
import type { AnswerWriter, ToWriter } from './answerWriter';

const answer = createAnswerer<AnswerWriter>({ answersAlone }, (reply, transfer) => postMessage(reply, { transfer }));

plugFonts();

addEventListener('message', ({ data }: MessageEvent<ToWriter>) => {
  if (data.type === 'reply') takeReply(data);
  else void answer(data);
});
