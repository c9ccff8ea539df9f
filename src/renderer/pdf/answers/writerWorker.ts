// Writes answers for their pictures on the screen.
import { answersAlone } from '../../../core/forms/answers/answersAlone';
import { createAnswerer } from '../../../shared/workerCalls';
import { plugFonts, takeReply } from '../workers/askPage';
import type { AnswerWriter, ToWriter } from './answerWriter';

const answer = createAnswerer<AnswerWriter>({ answersAlone }, (reply, transfer) => postMessage(reply, { transfer }));

plugFonts();

addEventListener('message', ({ data }: MessageEvent<ToWriter>) => {
  if (data.type === 'reply') takeReply(data);
  else void answer(data);
});
