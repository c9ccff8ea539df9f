import { given, request, text } from './member';

/** What the server says that was sent a form. */
export interface FormAnswer {
  status: number;
  statusText: string;
  /** Where the data are to go instead, mostly to another server. It has got nothing. */
  movedTo?: string;
  /** What the server says to the data stands on this page. It may also be an error. */
  answerPage?: string;
}

export const formMembers = {
  /** http or https address, content type, data. The core asks the user first; null if he doesn't want it. */
  sendForm: request(text(), text(200), given<Uint8Array>()).answers<FormAnswer | null>(),
};
