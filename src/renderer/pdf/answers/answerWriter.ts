import type { answersAlone } from '../../../core/forms/answers/answersAlone';
import type { Question, Reply } from '../../../shared/workerCalls';

/** What the worker that writes answers does. */
export interface AnswerWriter {
  answersAlone: typeof answersAlone;
}

export type ToWriter = Question<AnswerWriter> | Reply;
