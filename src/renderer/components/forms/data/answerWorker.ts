// Reads the answers of one file after the other.
import { readFormValues } from '../../../../core/forms/data/readFormValues';
import type { FormValues } from '../../../../core/forms/formValue';

/** On its way, an error loses the name that tells what it is. */
export type AnswersOfFile = { values: FormValues } | { values?: undefined; error: Error; errorName: string };

addEventListener('message', async ({ data }: MessageEvent<Uint8Array>) => {
  const answer = await readFormValues(data).then(
    (values): AnswersOfFile => ({ values }),
    (error: Error): AnswersOfFile => ({ error, errorName: error.name }),
  );
  postMessage(answer);
});
