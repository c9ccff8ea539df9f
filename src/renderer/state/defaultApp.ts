import { readStored, writeStored } from './storage/storage';

const CHECK = 'quorvin-pdf.check-default-app';

/** Whether the start asks if the program opens PDF files. */
export const loadCheckDefault = () => readStored(CHECK) !== 'off';
export const saveCheckDefault = (on: boolean) => writeStored(CHECK, on ? 'on' : 'off');
