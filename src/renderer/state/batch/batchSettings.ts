import { BATCH_OUTPUTS, type BatchOutput } from '../../../core/document/outputs';
import { readStored, storedWord, writeStored } from '../storage/storage';

const FORMAT_KEY = 'ostrel.lots.format';
const FOLDER_KEY = 'ostrel.lots.dossier';

export const batchView = storedWord('ostrel.lots.vue', ['complete', 'reduite']);

const flag = (key: string) => {
  const word = storedWord(key, ['0', '1']);
  return { load: () => word.load() === '1', save: (isOn: boolean) => word.save(isOn ? '1' : '0') };
};
export const showsPreview = flag('ostrel.lots.apercu');
export const staysOnTop = flag('ostrel.lots.premierPlan');

/** What the user has last made of his files. */
export function loadOutput(): BatchOutput {
  const stored = readStored(FORMAT_KEY) ?? '';
  return Object.hasOwn(BATCH_OUTPUTS, stored) ? (stored as BatchOutput) : 'pdf';
}
export const saveOutput = (output: BatchOutput) => writeStored(FORMAT_KEY, output);

export const loadFolder = () => readStored(FOLDER_KEY) || null;
export const saveFolder = (folder: string) => writeStored(FOLDER_KEY, folder);
