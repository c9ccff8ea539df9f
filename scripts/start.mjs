// npm start -- rapport.pdf
import { spawn } from 'node:child_process';
import { fileURLToPath } from 'node:url';
import { build, haveTools, TO_START } from './prepare.mjs';

haveTools(TO_START);
await build();

const core = fileURLToPath(new URL('../dist/main/index.js', import.meta.url));
// Without options for its engine: with one of them Node.js would compile its own modules anew at each start.
const program = spawn(process.execPath, [core, ...process.argv.slice(2)], {
  // npm runs scripts in the program's folder; the paths given count from where the user is.
  cwd: process.env.INIT_CWD,
  // Each file asked of a server that no longer answers holds a thread. With the four that Node has by itself, no other
  // file could be saved meanwhile, and a process that runs can't get more.
  // On Linux, freed memory would stay with a core that runs for weeks: large pieces that lie apart go back to the system.
  env: { UV_THREADPOOL_SIZE: '64', MALLOC_ARENA_MAX: '2', MALLOC_MMAP_THRESHOLD_: '131072', ...process.env },
  stdio: 'inherit',
});
program.on('exit', code => process.exit(code ?? 1));
// A terminal tells both processes. The core ends in order, and this one after it.
process.on('SIGINT', () => {});
process.on('SIGTERM', () => program.kill());
