import { startThread } from '../tools/processThread';

/** In ms. */
const LIMIT = 20_000;

/** What a program of the system writes, given this input. Fails unless it ends well. */
export async function programOutput(file: string, args: string[], input = ''): Promise<string> {
  const thread = startThread({ file, args, env: { ...process.env }, input: true });
  thread.postMessage({ input });
  thread.postMessage({ input: null });
  const late = setTimeout(() => thread.postMessage('kill'), LIMIT);
  try {
    return await new Promise((resolve, reject) => {
      const fail = (reason: unknown) => reject(new Error(`${file}: ${reason}`));
      let output = '';
      thread.on('message', report => {
        if (report.is === 'output') output += report.text;
        else if (report.is === 'ended' && report.code === 0) resolve(output);
        else if (report.is !== 'created') fail(report.code);
      });
      thread.on('error', () => fail('no answer'));
    });
  } finally {
    clearTimeout(late);
  }
}
