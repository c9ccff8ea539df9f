import { given, request, text } from './member';

/** What the server says that was sent a form. */
export interface FormAnswer {
  status: number;
  statusText: string;
  /** Of another server, which is to have the data. It has got nothing. */
  movedTo?: string;
  /** The data were taken; what is said to them stands at this address of another server. */
  continuedAt?: string;
}

export const formMembers = {
  /** http or https address, content type, data */
  sendForm: request(text(), text(200), given<Uint8Array>()).answers<FormAnswer>(),
};
